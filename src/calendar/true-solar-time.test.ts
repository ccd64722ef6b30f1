import { expect, it } from 'vitest'
import { isoText, parseIsoText, Suntime, trueSolarTime } from './index'

it.each([
  ['2024-11-03T12:00', 116.416, 39.9284, '2024-11-03T12:02:22'],
  ['2024-11-03T00:00', 116.416, 39.9284, '2024-11-03T00:02:22'],
  ['2024-11-03T23:59', 116.416, 39.9284, '2024-11-04T00:01:22'],
  ['2024-11-03T12:00', 116.416, 0, '2024-11-03T12:02:03'],
  ['2024-11-03T12:00', 116.416, 60, '2024-11-03T12:02:31'],
  ['2024-06-21T00:05', 100, 30, '2024-06-20T22:43:22'],
  ['2024-02-11T12:00', 116.416, 39.9284, '2024-02-11T11:31:00'],
  // The sun does not set: nothing to correct by.
  ['2024-06-21T12:00', 120, 80, '2024-06-21T12:00:01'],
])('%s at %d E, %d N is %s', (clock, longitude, latitude, sundial) => {
  expect(isoText(trueSolarTime(parseIsoText(clock)!, longitude, latitude)!)).toBe(`${sundial}.000`)
})

it('has no answer for days that never were, and none is missing around them', () => {
  const sundial = new Suntime()
  expect(
    trueSolarTime({ year: 1582, month: 10, day: 10, hour: 9, minute: 30, second: 0 }, 120, 30),
  ).toBeUndefined()
  expect(sundial.Jdays(1582, 10, 15, 0, 0)! - sundial.Jdays(1582, 10, 4, 0, 0)!).toBe(1)
  expect(sundial.Jtime(2299160.5 - 0.0001)).toEqual([1582, 10, 4, 23, 59, 51])
})
