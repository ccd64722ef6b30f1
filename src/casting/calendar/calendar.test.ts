/*
 * Checks the calendar's day cells, the moves between its states and the almanac entries against
 * fixed dates, using the real almanac and pentad tables. The tables are loaded once before the
 * tests run, since cells with holidays and the entries of a day are read from them. Dates are
 * written as text, turned into day numbers for the code under test and turned back for comparison.
 * The state functions are pure, so moves are chained by passing one result into the next, without
 * rendering anything.
 */
import { beforeAll, describe, expect, it, test } from 'vitest'
import {
  dateOfDayNumber,
  dayNumber,
  loadAlmanac,
  loadPentads,
  parseIsoText,
  type Table,
} from '../../calendar'
import { type CalendarState, goToMonth, isAt, turnTo, withFormat } from './calendar-state'
import { getEventsForDay } from './day-events'
import { cellsOf, FIRST_DAY, LAST_DAY, PAGES } from './pages'

let pentads: Table
beforeAll(async () => {
  await loadAlmanac()
  pentads = await loadPentads()
})

/**
 * The assertion after parseIsoText holds for well-formed text only; each date in these tests must
 * be one that it can parse.
 */
const day = (text: string): number => {
  const date = parseIsoText(text)!
  return dayNumber(date.year, date.month, date.day)
}
/**
 * Relies on the fields coming as year, month, day, and doesn't pad: the first of February 2026
 * reads '2026-2-1'.
 */
const textOf = (number: number): string => Object.values(dateOfDayNumber(number)).join('-')

// Each row gives a date, its name with the day's pillar, and its marks. The marks are joined in
// the order special, holiday, earth, so a row must list them in that order.
describe('a day cell', () => {
  it.each([
    ['2000-01-01', '元旦节 戊午', 'special'],
    ['2025-01-15', '十六 甲申', ''],
    ['2025-01-16', '十七 乙酉', 'earth'],
    ['2025-01-26', '廿七 乙未', '班 earth'],
    ['2025-01-29', '春节 戊戌', 'special 休 earth'],
    ['2010-02-14', '春节 乙未', 'special 休'],
    ['2025-10-06', '中秋节 戊申', 'special 休'],
    ['2025-03-31', '初三 己亥', ''],
    ['2025-02-03', '立春 癸卯', 'special 休 earth'],
    ['2025-02-04', '初七 甲辰', '休'],
    ['2020-04-04', '清明 丁丑', 'special 休'],
    ['2033-12-22', '初一 丁未', ''],
  ])('of %s shows %s', (text, lines, marks) => {
    const cells = cellsOf('month', PAGES.month.pageOf(day(text)), true)
    const cell = cells.find(each => each?.day === day(text))!
    expect(`${cell.name} ${cell.pillar}`).toBe(lines)
    // Absent marks are false or undefined and get filtered out, so a plain day yields an empty
    // string.
    const found = [cell.isHighlighted && 'special', cell.holiday, cell.isEarthDay && 'earth']
    expect(found.filter(Boolean).join(' ')).toBe(marks)
  })

  test('months have whole weeks from Monday on, without the days around them', () => {
    const dates = cellsOf('month', PAGES.month.pageOf(day('2026-03-15')), false).map(cell => cell?.dayOfMonth)
    expect(dates).toHaveLength(42)
    // March 2026 begins on a Sunday: six blanks, the 1st at index 6, the 31st at index 36, then
    // five blanks to fill 42 cells.
    expect([dates[5], dates[6], dates[36], dates[37]]).toEqual([undefined, 1, 31, undefined])
    // A week page, unlike a month page, does carry days of the neighbouring month: the week of 1
    // March begins on 23 February.
    expect(cellsOf('week', PAGES.week.pageOf(day('2026-03-01')), false)[0]?.dayOfMonth).toBe(23)
  })
})

describe('the calendar', () => {
  const at = (text: string, calendarFormat: 'month' | 'week' = 'month'): CalendarState => ({
    focusedDay: day(text),
    selectedDay: day(text),
    calendarFormat,
  })
  // Counts pages from the one in view, as turnTo itself takes an absolute page number.
  const turn = (state: CalendarState, pages: number) =>
    turnTo(state, PAGES[state.calendarFormat].pageOf(state.focusedDay) + pages)

  it('turns to the first of a month or to the same weekday, and keeps the selected day', () => {
    const month = turn(at('2025-12-31'), 2)
    expect([textOf(month.focusedDay), textOf(month.selectedDay)]).toEqual(['2026-2-1', '2025-12-31'])
    expect(textOf(turn(at('2025-12-31', 'week'), 1).focusedDay)).toBe('2026-1-7')
    // A week after 30 December 2100 would lie in 2101, so the turn stops at the last day that the
    // calendar has.
    expect(turn({ ...at('2100-12-30', 'week') }, 1).focusedDay).toBe(LAST_DAY)
    expect(turn({ ...at('2000-01-03', 'week') }, -1).focusedDay).toBeGreaterThanOrEqual(FIRST_DAY)
  })

  it('limits the day to the length of the chosen month', () => {
    // February 2028 has 29 days, so the 31st becomes the 29th; a 15th fits into any month and
    // stays.
    expect(textOf(goToMonth(at('2025-03-31'), 2028, 2).selectedDay)).toBe('2028-2-29')
    expect(textOf(goToMonth(at('2025-03-15'), 2030, 6).selectedDay)).toBe('2030-6-15')
  })

  it('is at today only while today is both shown and selected', () => {
    const today = day('2025-03-15')
    expect(isAt(at('2025-03-15'), today)).toBe(true)
    expect(isAt(at('2026-03-15'), today)).toBe(false)
    const away = turn(at('2025-03-15'), 1)
    expect(isAt(away, today)).toBe(false)
    // Turning there and back leaves 1 March in focus, not the 15th. It still counts as today
    // because only the page has to match.
    expect(isAt(turn(away, -1), today)).toBe(true)
  })

  it('folds a month to the week with the selected day', () => {
    // The focus is on 1 March after the way back, so the expected 20th can only come from the
    // selected day. In the next case April is in view without the selected day, and the fold keeps
    // 1 April.
    const backAgain = turn(turn(at('2025-03-20'), 1), -1)
    expect(textOf(withFormat(backAgain, 'week').focusedDay)).toBe('2025-3-20')
    expect(textOf(withFormat(turn(at('2025-03-20'), 1), 'week').focusedDay)).toBe('2025-4-1')
  })
})

describe('the almanac of a day', () => {
  const events = (text: string) => getEventsForDay(parseIsoText(text)!, pentads)

  it('has its entries in their order, festivals last', () => {
    const titles = (text: string) => events(text).map(({ title }) => title)
    expect(titles('2025-12-17T10:00')).toEqual(['日历', '黄历', '物候'])
    const nationalDay = titles('2020-10-01T10:00')
    expect(nationalDay.slice(0, 4)).toEqual(['日历', '黄历', '物候', '国庆节'])
    expect(nationalDay.at(-1)).toBe('中秋节')
    // A term that falls on the day is put between the almanac and the pentad.
    expect(titles('2025-12-21T10:00').slice(0, 4)).toEqual(['日历', '黄历', '冬至', '物候'])
  })

  it('tells the facts of the moment', () => {
    const [date, almanac] = events('2033-12-22T23:30').map(({ body }) => body)
    expect(date).toMatchObject({
      dayOfMonth: 22,
      weekday: '星期四',
      lunarDate: '闰冬月初一',
      // The day changes at midnight; the hour is already that of the next day.
      pillars: [
        ['年', '癸', '丑'],
        ['月', '甲', '子'],
        ['日', '丁', '未'],
        ['时', '壬', '子'],
      ],
      terms: ['冬至 21日 21:45', '小寒 05日 15:03'],
    })
    expect(almanac).toMatchObject({
      earthPeriod: undefined,
      taboos: '丁不剃头头必生疮  未不服药毒气入肠',
    })
  })

  it('dates the solstice of December by that very day', () => {
    // The moment is 08:00 and the solstice comes at 21:45, so the entry must look at the whole day
    // and not only at what has passed.
    expect(events('2033-12-21T08:00')[2]).toEqual({
      title: '冬至',
      body: { kind: 'term', name: '冬至', text: expect.stringMatching(/^冬月三十 {2}时间：21:45:\d\d$/) },
    })
  })

  it('names the period in which earth rules by the year of that day', () => {
    const period = (text: string) =>
      events(text).map(({ body }) => body?.kind === 'almanac' && body.earthPeriod)[1]
    // The period ends at 04:01, yet noon of that day still shows it, because a part of the day
    // lies within. Minutes aren't padded, hence '4:1'.
    expect(period('2026-02-04T12:00')).toBe('1月16日 21:44 - 2月4日 4:1')
    expect(period('2026-02-05T12:00')).toBeUndefined()
    expect(period('1999-11-01T12:00')).toMatch(/^10月.* - 11月8日 /)
  })

  it('has a pentad for every day of a year', () => {
    const names = new Set<string>()
    // 2024 is a leap year, so 366 steps cover it whole; its 24 terms of three pentads each give
    // the 72 names.
    for (let i = 0; i < 366; i++) {
      const date = { ...dateOfDayNumber(day('2024-01-01') + i), hour: 12, minute: 0, second: 0 }
      const body = getEventsForDay(date, pentads).find(({ title }) => title === '物候')!.body
      if (body?.kind !== 'pentad') throw new Error('no pentad')
      expect(body.meaning).toMatch(/.。$/)
      names.add(body.name)
    }
    expect(names.size).toBe(72)
    expect(names).toContain('大雪 初候 鹖鴠不鸣')
  })
})
