/*
 * Checks the branch of the month general on dates in 2024 and 2025 and at the second it changes.
 */
import { expect, test } from 'vitest'
import { type CivilTime, parseIsoText } from './civil'
import { monthGeneral } from './month-general'
import { Solar } from './solar'
import { BRANCHES } from './vocabulary'

const general = (moment: CivilTime) => BRANCHES[monthGeneral(moment)]

test.each([
  ['2024-03-25T12:00', '戌'],
  ['2025-01-10T12:00', '丑'],
  ['2025-01-25T12:00', '子'],
  ['2025-02-25T12:00', '亥'],
  ['2025-06-25T12:00', '未'],
  ['2025-12-10T12:00', '寅'],
  ['2025-12-25T12:00', '丑'],
])('at %s the month general is %s', (text, expected) => {
  expect(general(parseIsoText(text)!)).toBe(expected)
})

test('it changes after the second of the middle term, not on its day', () => {
  const term = Solar.fromYmd(2024, 3, 25).getLunar().jieQiTable.get('春分')!
  // Only terms strictly before the moment count: at the second of 春分 three have passed, and 2 − 3
  // wraps to 11, 亥; a second later four have, giving 10, 戌.
  expect(general(term)).toBe('亥')
  expect(general({ ...term, second: term.second + 1 })).toBe('戌')
})
