import { expect, test } from 'vitest'
import { replacedAt } from '../../base'
import { branchIndex, stemIndex } from '../../calendar'
import { LiuRenResult, Paipan } from '.'

const paipan = new Paipan({ getBool: () => undefined })
const numbers = (pillars: string) =>
  [...pillars].map((name, position) => (position % 2 ? branchIndex(name) : stemIndex(name)))

/** Casts in an hour of 子, so that the month's general stands above 子; the time of day comes apart. */
const cast = (day: string, overZi: string, school = 0, method = 0, hour = '子') =>
  paipan.norva(numbers(`甲子丙子${day}甲子`), branchIndex(overZi), school, method, branchIndex(hour), 0)

test('a classical case: seventh month, 甲子 day, 午 above the hour of 申', () => {
  const chart = paipan.norva(numbers('甲子壬申甲子壬申'), 6, 0, 0, 8, 0)
  const lines = Object.entries(chart).map(([field, value]) => `${field} ${[...value].join('')}`)
  expect(lines).toEqual([
    'siZhu 甲子壬申甲子壬申',
    'yueJiang 午',
    'tianPan 戌亥子丑寅卯辰巳午未申酉',
    'tianJiang 玄阴后贵蛇雀合勾龙空虎常',
    'tianJiang2 玄常虎空龙勾合雀蛇贵后阴',
    'tianPanLiuQin 妻财父母父母妻财兄弟兄弟妻财子女子女妻财官鬼官鬼',
    'siKe 甲子子戌子戌戌申',
    'siKeWuXing 木水水土水土土金',
    'siKeTianJiang 后玄玄虎',
    'sanChuan 戌申午',
    'sanChuanDunGan 〇壬庚',
    'sanChuanLiuQin 财官子',
    'sanChuanTianJiang 玄虎龙',
    'dunGan 〇〇甲乙丙丁戊己庚辛壬癸',
    'xunShou 甲子戌亥3',
  ])
  expect(LiuRenResult).toBe(chart)
})

test.each([
  ['甲子', 0, 0, '卯', '丑'],
  ['甲子', 0, 0, '申', '丑'],
  ['甲子', 0, 0, '寅', '未'],
  ['甲子', 0, 0, '酉', '未'],
  ['甲子', 0, 1, '子', '丑'],
  ['甲子', 0, 2, '午', '未'],
  ['甲子', 1, 0, '午', '未'],
  ['辛未', 0, 0, '午', '午'],
  ['辛未', 1, 0, '午', '寅'],
  ['丁卯', 1, 0, '午', '亥'],
])('%s, school %i, method %i, hour of %s: the noble rides %s', (day, school, method, hour, noble) => {
  const { tianPan, tianJiang } = cast(day, '子', school, method, hour)
  expect(tianPan[tianJiang.indexOf('贵')]).toBe(noble)
})

test('the noble leads the generals forward from 亥 to 辰 and backward from 巳 to 戌', () => {
  // The noble 丑 stands above 亥, 辰, 巳 and 戌.
  const generals = [...'寅酉申卯'].map(overZi => cast('甲子', overZi, 0, 1).tianJiang.join(''))
  expect(generals).toEqual([
    '蛇雀合勾龙空虎常玄阴后贵',
    '常玄阴后贵蛇雀合勾龙空虎',
    '龙勾合雀蛇贵后阴玄常虎空',
    '阴玄常虎空龙勾合雀蛇贵后',
  ])
})

test.each([
  ['甲戌', '甲戌申酉1'],
  ['癸丑', '甲辰寅卯7'],
  ['癸亥', '甲寅子丑5'],
])('the decade of %s', (day, decade) => {
  expect(cast(day, '子').xunShou.join('')).toBe(decade)
})

test('impossible input is named, and the last chart stays', () => {
  const before = cast('甲子', '丑')
  const attempt = (siZhu: number[], yueJiang?: number) => () => paipan.norva(siZhu, yueJiang, 0, 0, 0, 0)
  const valid = numbers('甲子丙子甲子甲子')
  expect(attempt(valid.slice(1))).toThrow('排盘参数错误: siZhu == null || siZhu.length != 8')
  for (const yueJiang of [undefined, -1, 12])
    expect(attempt(valid, yueJiang)).toThrow('排盘参数错误: yueJiang == null || yueJiang <0 || yueJiang > 11')
  expect(attempt(replacedAt(valid, 4, 10), 0)).toThrow('日干 10')
  expect(attempt(replacedAt(valid, 7, -1), 0)).toThrow('时支 -1')
  expect(attempt(replacedAt(valid, 5, 1), 0)).toThrow('甲丑')
  expect(LiuRenResult).toBe(before)
})
