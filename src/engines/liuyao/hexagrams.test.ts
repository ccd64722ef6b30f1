import { expect, test } from 'vitest'
import { LiuYaoMap as T } from '.'

test.each([
  ['䷀', '—,—,—,—,—,—', '1,1', '乾☰乾☰乾为天䷀'],
  ['䷂', '—,--,--,--,—,--', '6,4', '坎☵震☳水雷屯䷂'],
  ['䷃', '--,—,--,--,--,—', '7,6', '艮☶坎☵山水蒙䷃'],
  ['䷊', '—,—,—,--,--,--', '8,1', '坤☷乾☰地天泰䷊'],
  ['䷧', '--,—,--,—,--,--', '4,6', '震☳坎☵雷水解䷧'],
  ['䷿', '--,—,--,—,--,—', '3,6', '离☲坎☵火水未济䷿'],
])('%s is found by its lines and by its trigrams', (symbol, pattern, numbers, texts) => {
  expect(T.nameAndAs[pattern].join('')).toBe(texts)
  expect(T.liuShiSiGuaAs[numbers]).toBe(symbol)
  expect(texts).toContain(T.liuShiSiGua[symbol])
})

test('the eight palaces in their generations', () => {
  const palaces = new Map<string, string[]>()
  for (const [name, head] of Object.entries(T.GUA_GONG))
    palaces.set(head, [...(palaces.get(head) ?? []), name])
  expect([...palaces].map(([head, names]) => `${head} ${names.join(' ')}`)).toEqual([
    '䷀ 乾为天 天风姤 天山遁 天地否 风地观 山地剥 火地晋 火天大有',
    '䷹ 兑为泽 泽水困 泽地萃 泽山咸 水山蹇 地山谦 雷山小过 雷泽归妹',
    '䷝ 离为火 火山旅 火风鼎 火水未济 山水蒙 风水涣 天水讼 天火同人',
    '䷲ 震为雷 雷地豫 雷水解 雷风恒 地风升 水风井 泽风大过 泽雷随',
    '䷸ 巽为风 风天小畜 风火家人 风雷益 天雷无妄 火雷噬嗑 山雷颐 山风蛊',
    '䷜ 坎为水 水泽节 水雷屯 水火既济 泽火革 雷火丰 地火明夷 地水师',
    '䷳ 艮为山 山火贲 山天大畜 山泽损 火泽睽 天泽履 风泽中孚 风山渐',
    '䷁ 坤为地 地雷复 地泽临 地天泰 雷天大壮 泽天夬 水天需 水地比',
  ])
})

test.each([
  ['䷀', '䷀䷁䷀'],
  ['䷂', '䷖䷱䷃'],
  ['䷾', '䷿䷿䷿'],
  ['䷚', '䷁䷛䷚'],
  ['䷼', '䷚䷽䷽'],
  ['䷽', '䷛䷼䷼'],
])('nuclear, opposite and reversed hexagram of %s', (symbol, derived) => {
  expect(T.huCuoZong[symbol].join('')).toBe(derived)
})

test.each([
  {
    symbol: '䷀',
    stems: '甲子 甲寅 甲辰 壬午 壬申 壬戌',
    elements: '水木土火金土',
    relations: '子孙 妻财 父母 官鬼 兄弟 父母',
    marks: '  应  世',
  },
  {
    symbol: '䷫',
    stems: '辛丑 辛亥 辛酉 壬午 壬申 壬戌',
    elements: '土水金火金土',
    relations: '父母 子孙 兄弟 官鬼 兄弟 父母',
    marks: '世  应  ',
  },
  {
    symbol: '䷂',
    stems: '庚子 庚寅 庚辰 戊申 戊戌 戊子',
    elements: '水木土金土水',
    relations: '兄弟 子孙 官鬼 父母 官鬼 兄弟',
    marks: ' 世  应 ',
  },
  {
    symbol: '䷍',
    stems: '甲子 甲寅 甲辰 己酉 己未 己巳',
    elements: '水木土金土火',
    relations: '子孙 妻财 父母 兄弟 父母 官鬼',
    marks: '  世  应',
  },
  {
    symbol: '䷢',
    stems: '乙未 乙巳 乙卯 己酉 己未 己巳',
    elements: '土火木金土火',
    relations: '父母 官鬼 妻财 兄弟 父母 官鬼',
    marks: '应  世  ',
  },
])('the lines of $symbol', ({ symbol, ...expected }) => {
  expect({
    stems: T.liuShiSiGuaLiuYaoGanZhi[symbol].join(' '),
    elements: T.liuShiSiGuaLiuYaoWuXing[symbol].join(''),
    relations: T.liuShiSiGuaLiuYaoLiuQin[symbol].join(' '),
    marks: T.liuShiSiGuaLiuYaoShiYing[symbol].map(mark => mark || ' ').join(''),
  }).toEqual(expected)
})

test('the gods begin by the stem of the day', () => {
  expect(
    ['甲', '乙', '戊', '己', '癸'].map(stem => T.liuShiSiGuaLiuYaoLiuShen[stem].slice(0, 2).join(' ')),
  ).toEqual(['青龙 朱雀', '青龙 朱雀', '勾陈 螣蛇', '螣蛇 白虎', '玄武 青龙'])
})
