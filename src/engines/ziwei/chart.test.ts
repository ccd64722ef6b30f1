/*
 * Casts charts through getZiWeiPan and compares them with fixed values, then sweeps five years of
 * moments for completeness. The helper cast supplies the defaults: a man, the 天盘, and an hour from
 * 23:00 that goes to the next day. mainStars flattens a chart to one line for each palace, 命宫
 * first. The cases around lunar new year, 立春 and 23:00 separate what follows the year pillar from
 * what follows the lunar date.
 */
import { expect, test } from 'vitest'
import { addHours, BRANCHES, type CivilTime, Lunar } from '../../calendar'
import { type Gender, getLaiyin, getZiWeiPan, type ZiWeiPan, ZiweiUtil } from '.'

const cast = (
  [year, month, day, hour, minute]: readonly [number, number, number, number, number],
  gender: Gender = '男',
  panType = 0,
  isWanZiShiToday = false,
): ZiWeiPan => getZiWeiPan(year, month, day, hour, minute, gender, isWanZiShiToday, panType)

/** Palace by palace: pillar, name and decade, then the main stars with their brightness. */
const mainStars = (pan: ZiWeiPan): string[] =>
  [...pan.gongMap.values()].map(palace => {
    // Placed names can end in 星, as 天梁星 does, so two characters are compared; a palace without
    // main stars keeps its heading alone.
    const stars = [...palace.stars].filter(([star]) => ZiweiUtil.zhuXing.includes(star.slice(0, 2)))
    const shown = stars.map(([star, entry]) => star.slice(0, 2) + entry.级别)
    return [`${palace.gan}${palace.zhi} ${palace.gongName} ${palace.daXian[0]}`, ...shown].join(' ')
  })

// 15 June 1990, 10:20: year 庚午, lunar month 5, day 23, hour 巳.
const birth = [1990, 6, 15, 10, 20] as const

test('a whole chart', () => {
  const pan = cast(birth)
  // Month 5, counted from 寅, is 午; hour 巳 puts 命宫 five branches back, at 丑, and the body palace
  // five forward, at 亥.
  expect(pan).toMatchObject({
    wuXingJu: '火6局',
    mingZhu: '巨门',
    shenZhu: '火星',
    yinYangPan: '阳',
    yearGan: '庚',
    shenGong: '亥',
    laiyin: ['辰', '子', '子'],
    shunXingGongWei: false,
  })
  // The palaces are listed backward from 丑, but the decades of a man born in a yang year run
  // forward: 丑 6, 寅 16, and so on to 子 with 116.
  expect(mainStars(pan)).toEqual([
    '己丑 命宫 6 太阳陷 太阴庙',
    '戊子 兄弟 116 武曲旺 天府庙',
    '丁亥 夫妻 106 天同庙',
    '丙戌 子女 96 破军旺',
    '乙酉 财帛 86',
    '甲申 疾厄 76 廉贞平',
    '癸未 迁移 66',
    '壬午 交友 56 七杀旺',
    '辛巳 官禄 46 天梁陷',
    '庚辰 田宅 36 天相得 紫微旺',
    '己卯 福德 26 天机旺 巨门得',
    '戊寅 父母 16 贪狼庙',
  ])
  const friends = pan.gongMap.get('午')!
  // In the order of placement; the palace of the birth year's branch.
  expect([...friends.stars.keys()].join(' ')).toBe('七杀星 右弼 阴煞 地空 天福星 截空亡 火星 三台 天贵')
  expect(friends).toMatchObject({ liuNian: [1, 13, 25, 37, 49], xiaoXian: [3, 15, 27, 39, 51] })
  expect(friends).toMatchObject({ changSheng: '帝旺', boShi: '伏兵', jiangQian: '将星', suiQian: '岁建' })
  // The palace's own stem 壬 decides these four, not the year stem 庚.
  expect([...friends.siHua]).toEqual([
    ['禄', ['天梁星', '巳']],
    ['权', ['紫微星', '辰']],
    ['科', ['左辅', '申']],
    ['忌', ['武曲星', '子']],
  ])
})

test('地盘 and 人盘 lay the palaces from the body palace and from 福德', () => {
  const summary = (panType: number) => {
    const { mingPanMap, wuXingJu, shenGong } = cast(birth, '男', panType)
    // The body palace is taken from the 天盘 whatever the panType, so it stays 亥 while 命宫 moves.
    return [[...mingPanMap][0].join(), wuXingJu, shenGong]
  }
  // 丁亥 is 屋上土, 己卯 城头土.
  expect([1, 2].map(summary)).toEqual([
    ['亥,命宫', '土5局', '亥'],
    ['卯,命宫', '土5局', '亥'],
  ])
})

test('from 23:00 the lunar date is that of the next day, unless the hour stays on its own', () => {
  // The last evening of the lunar year 癸卯, whose voids are 辰巳; those of 甲辰 are 寅卯. 立春 has passed.
  const eve = [2024, 2, 9, 23, 30] as const
  const voidPalace = (pan: ZiWeiPan) =>
    [...pan.gongMap.values()].find(palace => palace.stars.has('旬空'))!.zhi
  const next = cast(eve)
  const own = cast(eve, '男', 0, true)
  // The year pillar is already 甲辰, a yang year, so 旬空 is the first void of either pair: 寅 from the
  // lunar year 甲辰, 辰 from 癸卯.
  expect([voidPalace(next), voidPalace(own)]).toEqual(['寅', '辰'])
  // Hour 子: 命宫 stands on the branch of the month, the first or the twelfth.
  expect([next, own].map(pan => [...pan.mingPanMap.keys()][0])).toEqual(['寅', '丑'])
  expect([next.yearGan, own.yearGan]).toEqual(['甲', '甲'])
})

test('between lunar new year and 立春 the old year still rules', () => {
  const pan = cast([2023, 1, 25, 12, 0])
  expect([pan.yearGan, pan.yinShou[0], pan.laiyin[0]]).toEqual(['壬', '壬寅', '寅'])
})

test('in true solar time the clock still decides the year', () => {
  const clock = { year: 2024, month: 2, day: 4, hour: 17, minute: 0, second: 0 }
  const yearStem = (clockTime?: CivilTime) =>
    getZiWeiPan(2024, 2, 4, 16, 6, '男', false, 0, clockTime).yearGan
  expect([yearStem(clock), yearStem()]).toEqual(['甲', '癸'])
})

test('a leap month counts as the month that it repeats', () => {
  const palaces = (month: number) => {
    // A negative month names the leap month. Both dates need the same lunar day, since the place
    // of 紫微 depends on it.
    const { year, month: m, day, hour } = Lunar.fromYmdHms(2023, month, 5, 8, 0, 0).getSolar()
    return mainStars(cast([year, m, day, hour, 0]))
  }
  expect(palaces(-2)).toEqual(palaces(2))
})

test.each([
  ['男', 0, 0, '', ['辰', '戌', '辰']],
  ['男', 1, 37, '', ['辰', '未', '巳']],
  ['女', 1, 37, '', ['辰', '丑', '卯']],
  ['女', 2, 0, '子', ['子', '午', '子']],
] as const)('来因 of a 庚 year: %s at %i:%i from "%s"', (gender, hour, minute, selected, expected) => {
  // The chart lends only its palaces and year stem; gender, hour and minute come from the row. A
  // selected branch replaces the palace of the stem 庚, 辰.
  const { mingPanMap, yinShou, yearGan } = cast(birth)
  expect(getLaiyin(mingPanMap, gender, yinShou, yearGan, hour, minute, selected)).toEqual(expected)
})

test('every hour of several years gives a whole chart', () => {
  let moment: CivilTime = { year: 2019, month: 1, day: 1, hour: 1, minute: 0, second: 0 }
  let charts = 0
  for (; moment.year < 2024; moment = addHours(moment, 2), charts++) {
    const { year, month, day, hour } = moment
    // Six charts in a row pair both genders with all three plates.
    const pan = cast([year, month, day, hour, 0], charts % 2 ? '男' : '女', charts % 3)
    const palaces = [...pan.gongMap.values()]
    const stars = palaces.flatMap(palace => [...palace.stars.keys()])
    // Each of the 67 stars must stand exactly once. The Boolean check catches lookups that gave
    // undefined, which the chart code asserts away with "!"; an empty star map still passes.
    const isSound =
      palaces
        .map(palace => palace.zhi)
        .sort()
        .join() === [...BRANCHES].sort().join() &&
      stars.length === 67 &&
      new Set(stars).size === 67 &&
      palaces.every(palace => Object.values(palace).every(Boolean)) &&
      palaces.every(palace => [...palace.siHua.values()].every(([, branch]) => branch))
    if (!isSound) throw new Error(JSON.stringify(moment))
  }
  // Five years with one leap day have 1826 days, each with twelve double hours.
  expect(charts).toBe(1826 * 12)
})

test('a date that never was fails with the calendar’s text', () => {
  expect(() => cast([2023, 2, 29, 12, 0])).toThrow('only 28 days in solar year 2023 month 2')
})
