import { describe, expect, it } from 'vitest'
import { addHours, isoText, parseIsoText, Solar, SolarMonth, SolarUtil } from './index'

const solar = (text: string): Solar => Solar.fromDate(parseIsoText(text)!)

describe('Solar', () => {
  it.each([
    [[1582, 10, 10, 0, 0, 0], 'wrong solar year 1582 month 10 day 10'],
    [[2023, 13, 1, 0, 0, 0], 'wrong month 13'],
    [[2023, 1, 0, 0, 0, 0], 'wrong day 0'],
    [[2023, 2, 29, 0, 0, 0], 'only 28 days in solar year 2023 month 2'],
    [[1700, 2, 29, 0, 0, 0], 'only 28 days in solar year 1700 month 2'],
    [[1582, 10, 32, 0, 0, 0], 'only 21 days in solar year 1582 month 10'],
    [[2023, 1, 1, 24, 0, 0], 'wrong hour 24'],
    [[2023, 1, 1, 0, 60, 0], 'wrong minute 60'],
    [[2023, 1, 1, 0, 0, -1], 'wrong second -1'],
    [[2023, Number.NaN, 1, 0, 0, 0], 'wrong moment 2023 NaN 1 0 0 0'],
  ] as const)('refuses %j', ([year, month, day, hour, minute, second], message) => {
    expect(() => Solar.fromYmdHms(year, month, day, hour, minute, second)).toThrow(message)
  })

  it.each([
    ['2000-01-01T12:00:00', 2451545, 6],
    ['1582-10-15T00:00:00', 2299160.5, 5],
    ['1582-10-04T00:00:00', 2299159.5, 4],
    ['1500-02-29T12:00:00', 2268992, 6],
  ])('%s has Julian day %d and weekday %d', (text, julianDay, weekday) => {
    expect(solar(text).getJulianDay()).toBe(julianDay)
    expect(solar(text).getWeek()).toBe(weekday)
    expect(isoText(Solar.fromJulianDay(julianDay))).toBe(`${text}.000`)
  })

  it('rounds up to the next second, over the end of the year', () => {
    expect(Solar.fromJulianDay(2451544.5 - 0.3 / 86400).toYmdHms()).toBe('2000-01-01 00:00:00')
  })

  it.each([
    ['1582-10-04T08:00:00', (s: Solar) => s.nextDay(1), '1582-10-15 08:00:00'],
    ['1582-10-15T08:00:00', (s: Solar) => s.next(-1), '1582-10-04 08:00:00'],
    ['2024-01-31T08:00:00', (s: Solar) => s.nextMonth(1), '2024-02-29 08:00:00'],
    ['1582-09-30T08:00:00', (s: Solar) => s.nextMonth(1), '1582-10-30 08:00:00'],
    ['1582-09-07T08:00:00', (s: Solar) => s.nextMonth(1), '1582-10-17 08:00:00'],
    ['2024-02-29T08:00:00', (s: Solar) => s.nextYear(1), '2025-02-28 08:00:00'],
    ['1581-10-07T08:00:00', (s: Solar) => s.nextYear(1), '1582-10-17 08:00:00'],
    ['2024-03-01T05:04:03', (s: Solar) => s.nextHour(-7), '2024-02-29 22:04:03'],
    ['2024-03-01T05:00:00', (s: Solar) => s.nextHour(-24), '2024-02-29 05:00:00'],
    ['0999-12-31T23:00:00', (s: Solar) => s.nextHour(2), '1000-01-01 01:00:00'],
  ])('steps from %s', (from, step, to) => {
    expect(step(solar(from)).toYmdHms()).toBe(to)
  })

  it('counts days and minutes across the reform of 1582', () => {
    expect(solar('1582-10-15').subtract(solar('1582-10-04'))).toBe(1)
    expect(solar('1582-10-04T23:00').subtractMinute(solar('1582-10-15T01:30'))).toBe(-150)
    expect(SolarUtil.getDaysInYear(1582, 10, 15)).toBe(278)
    expect(SolarUtil.getDaysOfYear(1582)).toBe(355)
    expect(SolarUtil.getDaysBetween(2024, 3, 1, 2020, 3, 1)).toBe(-1461)
    expect(new SolarMonth(1582, 10).getDays().map(day => day.day)).toHaveLength(21)
  })

  it('steps through months', () => {
    expect([new SolarMonth(2024, 1).next(-1), new SolarMonth(2024, 12).next(13)].join(' ')).toBe(
      '2023-12 2026-1',
    )
  })
})

describe('civil moments', () => {
  it('do not know summer time: two hours on are two hours on', () => {
    const nightOfChange = { year: 1986, month: 5, day: 4, hour: 1, minute: 30, second: 0 }
    expect(isoText(addHours(nightOfChange, 2))).toBe('1986-05-04T03:30:00.000')
  })

  it('reads ISO texts and refuses what is no moment', () => {
    expect(isoText(parseIsoText('2024-02-29T07:08:09.123456')!)).toBe('2024-02-29T07:08:09.000')
    expect(
      ['2023-02-29', '2024-13-01', '1582-10-10', '2024-01-01T24:00:00', 'today', '2024-01-01T00:00:00Z'].map(
        parseIsoText,
      ),
    ).toEqual(Array(6).fill(undefined))
  })
})
