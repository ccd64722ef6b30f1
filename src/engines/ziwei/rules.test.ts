import { expect, test } from 'vitest'
import { GetChangShengMap, GetDaXianMap, GetXiaoXianMap } from './limits'
import { brightness, GetStar14Map, GetZiWeiGong } from './main-stars'
import { GetOtherMap } from './moment-stars'
import { GetMsgMap, GetWuXing, GetYinShouArr } from './palaces'
import { sihuaLevel } from './reference'
import { loadZiweiTexts } from './texts'
import { GetSiHuaMap, mergeMap } from './transformations'
import { Tuple2, Tuple3 } from './tuple'
import { GetYearGanStarMap, getBoShi } from './year-stars'

// The branches of 紫微 for the lunar days 1 to 30, as the verses of each bureau give them.
test.each([
  [2, '丑寅寅卯卯辰辰巳巳午午未未申申酉酉戌戌亥亥子子丑丑寅寅卯卯辰'],
  [3, '辰丑寅巳寅卯午卯辰未辰巳申巳午酉午未戌未申亥申酉子酉戌丑戌亥'],
  [4, '亥辰丑寅子巳寅卯丑午卯辰寅未辰巳卯申巳午辰酉午未巳戌未申午亥'],
  [5, '午亥辰丑寅未子巳寅卯申丑午卯辰酉寅未辰巳戌卯申巳午亥辰酉午未'],
  [6, '酉午亥辰丑寅戌未子巳寅卯亥申丑午卯辰子酉寅未辰巳丑戌卯申巳午'],
])('紫微 in bureau %i', (bureau, branches) => {
  expect(Array.from({ length: 30 }, (_, i) => GetZiWeiGong(bureau, i + 1)).join('')).toBe(branches)
  expect(GetZiWeiGong(bureau, 31)).toBeNull()
})

test('the group of 天府 mirrors that of 紫微', () => {
  const at = (ziWei: string) => {
    const stars = GetStar14Map(ziWei)
    return '天府 破军 天机 七杀'
      .split(' ')
      .map(star => stars.get(`${star}星`))
      .join('')
  }
  expect([at('寅'), at('子')]).toEqual(['寅子丑申', '辰寅亥戌'])
  expect([brightness('紫微星', '子'), brightness('右弼', '巳'), brightness('天马', '寅')]).toEqual([
    '庙',
    '',
    '',
  ])
})

test.each([
  [1, '甲子', '寅寅'],
  [1, '乙丑', '丑卯'],
  [12, '乙亥', '寅子'],
  [-6, '甲子', '未未'],
])('month %i, hour %s: 命宫 and 身宫 on %s', (month, hour, expected) => {
  const { item1, item2 } = GetMsgMap(month, hour, 0)
  expect(item1 + item2).toBe(expected)
})

test('palace pillars and bureaus of a 甲 year', () => {
  const pillars = GetYinShouArr('甲子')
  expect(pillars.join(' ')).toBe('丙寅 丁卯 戊辰 己巳 庚午 辛未 壬申 癸酉 甲戌 乙亥 丙子 丁丑')
  expect(GetWuXing('寅', pillars).equals(new Tuple2('6', '火'))).toBe(true)
  expect(GetWuXing('子', pillars).toString()).toBe('[2, 水]')
  expect(new Tuple2('6', '火').equals(new Tuple3('6', '火', undefined))).toBe(false)
})

test('stars that need more than one of year, month, day and hour', () => {
  const others = (...moment: Parameters<typeof GetOtherMap>) => [...GetOtherMap(...moment)].flat().join(' ')
  expect(others('甲子', '甲子', 1, 1, '寅', '寅')).toBe(
    '火星 寅 铃星 戌 三台 辰 八座 戌 恩光 酉 天贵 卯 天才 寅 天寿 寅',
  )
  expect(others('甲午', '乙亥', 12, 30, '寅', '子')).toBe(
    '火星 子 铃星 寅 三台 申 八座 午 恩光 卯 天贵 未 天才 申 天寿 午',
  )
})

test('several stars of the year stem can share a palace, and 博士 follows 禄存', () => {
  const inWei = [...GetYearGanStarMap('庚午')].filter(([, branch]) => branch === '未').map(([star]) => star)
  expect(inWei).toEqual(['陀罗星', '天钺星', '副截空'])
  const boShi = (gender: '男' | '女') => [...getBoShi('甲子', gender)].slice(0, 3).flat().join('')
  expect([boShi('男'), boShi('女')]).toEqual(['寅博士卯力士辰青龙', '寅博士丑力士子青龙'])
})

test('stages and limits run forward or backward', () => {
  const row = (map: Map<string, unknown>) =>
    [...map]
      .slice(0, 3)
      .map(entry => entry.flat()[0])
      .join('')
  expect([row(GetChangShengMap('木', '男')), row(GetChangShengMap('木', '女'))]).toEqual(['亥子丑', '亥戌酉'])
  expect([row(GetXiaoXianMap('甲子', '男')), row(GetXiaoXianMap('甲子', '女'))]).toEqual(['戌亥子', '戌酉申'])
  // 丙子 is 涧下水, so the life palace begins at two.
  expect([...GetDaXianMap('甲子', '男', '子')].slice(0, 2)).toEqual([
    ['子', [2, 11]],
    ['丑', [12, 21]],
  ])
  expect(GetDaXianMap('甲子', '女', '子').get('丑')).toEqual([112, 121])
  expect([...GetDaXianMap('乙丑', '男', '子').keys()][1]).toBe('亥')
})

test('transformations of the year stem', () => {
  const located = GetSiHuaMap('戊辰', '丙寅', '甲子', GetStar14Map('寅'))
  expect([...located].flat(2).join(' ')).toBe('禄 贪狼星 辰 权 太阴星 卯 科 右弼 戌 忌 天机星 丑')
  const merged = mergeMap([new Map([['A', '子']]), new Map([...Object.entries({ B: '丑', A: '寅' })])])
  expect([...merged].flat().join('')).toBe('A寅B丑')
})

test('reference texts are complete', async () => {
  const { StarInfoMap, GongInfoMap, GongSihuaInfo } = await loadZiweiTexts()
  expect([StarInfoMap, GongInfoMap, GongSihuaInfo].map(texts => Object.keys(texts).length)).toEqual([
    93, 12, 55,
  ])
  const empty = Object.keys(StarInfoMap).filter(star => !StarInfoMap[star])
  expect(empty.sort()).toEqual(['天空', '截空', '旬空'].sort())
  expect(sihuaLevel.忌.子).toBe(99)
})
