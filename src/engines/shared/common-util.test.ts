/*
 * Pins the exact wording and order that CommonUtil returns for numerals, list differences and
 * dates, with the lunar and the solar text taken from one Solar moment.
 */
import { expect, test } from 'vitest'
import { Solar } from '../../calendar'
import { CommonUtil } from '.'

test.each([
  [0, '零'],
  [7, '七'],
  [10, '一十'],
  [110, '一百一十'],
  [1001, '一千零一'],
  [1010, '一千零一十'],
  [100000, '一十万'],
  [100000000, '一亿'],
  [100010000, '一亿零一万'],
  [123456789, '一亿二千三百四十五万六千七百八十九'],
  [-3, ''],
])('%i in Chinese numerals', (n, expected) => {
  expect(CommonUtil.shuToHan(n)).toBe(expected)
})

test('the texts that only one list has', () => {
  const unlike = (a: string, b: string) => CommonUtil.getListUnlike([...a], [...b]).join('')
  expect(unlike('木火土', '木火土金水')).toBe('金水')
  // With equal lengths the second list counts as the longer, so its 土 comes before 木.
  expect(unlike('木火', '火土')).toBe('土木')
  expect(unlike('金金', '木')).toBe('金木')
})

test.each([
  [0, '(早)子时'],
  [1, '丑时'],
  [2, '丑时'],
  [12, '午时'],
  [22, '亥时'],
  [23, '(晚)子时'],
])('the name of hour %i', (hour, expected) => {
  // Minute 59 leaves the hour's name as it is, and at 23:59 the lunar day is still 廿五.
  const solar = Solar.fromYmdHms(2024, 2, 4, hour, 59, 0)
  expect(CommonUtil.lunarStr(solar.getLunar())).toBe(`二〇二三年腊月廿五${expected}`)
  expect(CommonUtil.solarStr(solar)).toBe(`2024年2月4日${hour}时`)
})
