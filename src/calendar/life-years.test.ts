/*
 * Checks the natal and moving years of a person against fixed charts, and that a faulty birth
 * gives undefined. Each row of the table is turned into a birth and a chart moment, and both
 * resulting years are compared as one string. The rows sit around the boundaries where the results
 * change: 立春 for the natal pillar, the lunar new year for the age, and a birth later than the
 * chart.
 */
import { expect, test } from 'vitest'
import { lifeYears } from './life-years'

/**
 * Rows stop at the hour, so minute and second are filled with 0, just as lifeYears does for the
 * birth.
 */
const moment = ([year, month, day, hour]: readonly number[]) => ({
  year,
  month,
  day,
  hour,
  minute: 0,
  second: 0,
})

// The last column is the natal pillar, a space, then the moving year. For the first man the age is
// 2024 - 1990 + 1 = 35, so he gets pair 36, 庚子; the woman gets 9 - 35 = -26, which wraps to 34,
// 戊戌. The birth of February 1996 separates the two year boundaries: its pillar is already 丙子, yet
// its lunar year is still 1995, which makes the age 30. Age 0 still gives a full pair, 乙丑; from -1
// on only the branch is left, as in 子.
test.each<[what: string, birth: number[], gender: number, chart: number[], years: string]>([
  ['a man', [1990, 6, 1, 8], 1, [2024, 2, 25, 17], '庚午 庚子'],
  ['a woman', [1990, 6, 1, 8], 0, [2024, 2, 25, 17], '庚午 戊戌'],
  ['born before the new year', [2000, 1, 10, 8], 1, [2024, 2, 25, 17], '己卯 辛卯'],
  ['born between 立春 and the new year', [1996, 2, 10, 8], 0, [2024, 8, 15, 10], '丙子 癸卯'],
  ['a chart before the new year', [1990, 6, 1, 8], 1, [2024, 2, 8, 17], '庚午 己亥'],
  ['the first year', [2024, 6, 1, 8], 1, [2024, 8, 1, 8], '甲辰 丙寅'],
  ['a woman in her first year', [2024, 6, 1, 8], 0, [2024, 8, 1, 8], '甲辰 壬申'],
  ['born the year after', [2025, 6, 1, 8], 1, [2024, 8, 1, 8], '乙巳 乙丑'],
  ['a man born two years after', [2026, 6, 1, 8], 1, [2024, 8, 1, 8], '丙午 子'],
  ['a woman born two years after', [2026, 6, 1, 8], 0, [2024, 8, 1, 8], '丙午 戌'],
])('%s', (_, [year, month, day, hour], gender, chart, years) => {
  // The assertion only satisfies the type checker; should a row yield undefined, the destructuring
  // throws and that row fails.
  const { natal, moving } = lifeYears({ year, month, day, hour, gender }, moment(chart))!
  expect(`${natal} ${moving}`).toBe(years)
})

// Two separate guards are covered: the null hour stops at the check for missing parts, while the
// other three births are complete and must be turned down by isRealMoment.
test('an incomplete or impossible birth has no years', () => {
  const birth = { year: 1990, month: 6, day: 1, hour: 8, gender: 1 }
  for (const fault of [{ hour: null }, { month: -1 }, { month: 2, day: 30 }, { hour: 25 }]) {
    // The fault is spread last so that it overrides the valid birth; the other parts stay valid,
    // and only the fault can be the cause of the undefined result.
    expect(lifeYears({ ...birth, ...fault }, moment([2024, 8, 1, 8]))).toBeUndefined()
  }
})
