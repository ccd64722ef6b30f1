import { describe, expect, test } from 'vitest'
import type { CivilTime } from '../../calendar'
import { type CommonPickerModel, DatePickerModel, LunarPickerModel } from './picker-models'

const at = (year: number, month: number, day: number, hour = 0, minute = 0): CivilTime => ({
  year,
  month,
  day,
  hour,
  minute,
  second: 0,
})
const solar = (time: CivilTime, last = at(5000, 12, 30), first = at(1, 1, 1)) =>
  new DatePickerModel(time, last, first)
const lunar = (time: CivilTime) => new LunarPickerModel(time, at(5000, 12, 30), at(1, 1, 1))

const shown = (model: CommonPickerModel): string =>
  model.leftList[model.currentLeftIndex] +
  model.middleList[model.currentMiddleIndex] +
  model.rightList[model.currentRightIndex]
const civil = ({ finalTime: { year, month, day, hour, minute } }: CommonPickerModel): string =>
  `${year}-${month}-${day} ${hour}:${minute}`

/** Turns a wheel to the row with that text. */
const turn = {
  year: (model: CommonPickerModel, text: string) => model.setLeftIndex(model.leftList.indexOf(text)),
  month: (model: CommonPickerModel, text: string) => model.setMiddleIndex(model.middleList.indexOf(text)),
  day: (model: CommonPickerModel, text: string) => model.setRightIndex(model.rightList.indexOf(text)),
}
type Wheel = keyof typeof turn

describe('a turned wheel keeps the others in agreement', () => {
  test.each<[string, CommonPickerModel, Wheel, string, string, string]>([
    ['29 February', solar(at(2024, 2, 29, 15, 7)), 'year', '2023年', '2023年2月28日', '2023-2-28 15:7'],
    ['a common day', solar(at(2023, 2, 28)), 'year', '2024年', '2024年2月28日', '2024-2-28 0:0'],
    ['the 31st', solar(at(2023, 1, 31)), 'month', '4月', '2023年4月30日', '2023-4-30 0:0'],
    ['a Julian leap day', solar(at(1500, 3, 29)), 'month', '2月', '1500年2月29日', '1500-2-29 0:0'],
    [
      'a day that was never lived',
      solar(at(1582, 9, 10)),
      'month',
      '10月',
      '1582年10月20日',
      '1582-10-20 0:0',
    ],
    ['days after the gap', solar(at(1582, 10, 4)), 'day', '15日', '1582年10月15日', '1582-10-15 0:0'],
    ['the last day of all', solar(at(4999, 12, 31)), 'year', '5000年', '5000年12月30日', '5000-12-30 0:0'],

    [
      '闰二月 into a year without',
      lunar(at(2023, 4, 1)),
      'year',
      '2024年',
      '2024年二月十一',
      '2024-3-20 0:0',
    ],
    // The list of 2034 begins with the winter months of 2033, the leap month among them.
    [
      '闰冬月 into the next year',
      lunar(at(2034, 1, 5)),
      'year',
      '2034年',
      '2034年冬月十五',
      '2034-12-25 0:0',
    ],
    ['冬月 before 闰冬月', lunar(at(2034, 1, 5)), 'month', '冬月', '2033年冬月十五', '2033-12-6 0:0'],
    ['腊月 after 闰冬月', lunar(at(2034, 1, 5)), 'month', '腊月', '2033年腊月十五', '2034-2-3 0:0'],
    [
      'a month behind a leap month',
      lunar(at(2020, 5, 1)),
      'month',
      '五月',
      '2020年五月初九',
      '2020-6-29 0:0',
    ],
    [
      'a month that moves by a row',
      lunar(at(2023, 6, 1)),
      'year',
      '2022年',
      '2022年四月十四',
      '2022-5-14 0:0',
    ],
    [
      '三十 into a short month',
      lunar(at(2020, 5, 22)),
      'month',
      '闰四月',
      '2020年闰四月廿九',
      '2020-6-20 0:0',
    ],
    ['a lunar day', lunar(at(2024, 2, 10)), 'day', '廿九', '2024年正月廿九', '2024-3-9 0:0'],
  ])('%s', (_, model, wheel, text, expected, date) => {
    turn[wheel](model, text)
    expect(shown(model)).toBe(expected)
    expect(civil(model)).toBe(date)
  })
})

test('the wheels list what there is', () => {
  expect(solar(at(1582, 10, 20)).rightList.join('')).toMatch(/^1日2日3日4日15日16日.*31日$/)
  expect(solar(at(5000, 12, 1)).rightList.at(-1)).toBe('30日')
  expect(solar(at(2024, 2, 29)).leftList).toHaveLength(5000)
  expect(lunar(at(2023, 4, 1)).middleList.join(' ')).toBe(
    '正月 二月 闰二月 三月 四月 五月 六月 七月 八月 九月 十月 冬月 腊月',
  )
  expect(lunar(at(2034, 1, 5)).middleList.slice(-3)).toEqual(['冬月', '闰冬月', '腊月'])
  expect(lunar(at(2024, 3, 5)).rightList.at(-1)).toBe('廿九')
  expect(lunar(at(2024, 3, 12)).rightList.at(-1)).toBe('三十')
})

test('the bounds hold at the start and after every turn', () => {
  const model = (time: CivilTime) => solar(time, at(2024, 6, 15), at(2020, 3, 10))
  expect(civil(model(at(2030, 1, 1)))).toBe('2024-6-15 0:0')
  expect(civil(model(at(1999, 1, 1)))).toBe('2020-3-10 0:0')
  const late = model(at(2023, 9, 3))
  late.setLeftIndex(4)
  expect(shown(late)).toBe('2024年6月15日')
  const early = model(at(2021, 5, 3))
  early.setLeftIndex(0)
  early.setMiddleIndex(0)
  expect(shown(early)).toBe('2020年3月10日')
  expect([early.middleList[0], early.rightList[0]]).toEqual(['3月', '10日'])
})

// In some of the early years the court moved the beginning of the year.
test.each([2, 8, 23, 237, 238, 239, 690, 1582, 2033, 4999])('every month of %i can be chosen', year => {
  const model = lunar(at(year, 7, 15, 23, 59))
  for (const [row, text] of model.middleList.entries()) {
    model.setMiddleIndex(row)
    expect(model.middleList[model.currentMiddleIndex]).toBe(text)
    expect(shown(lunar(model.finalTime))).toBe(shown(model))
  }
})
