import { expect, test } from 'vitest'
import { LiuYao, LiuYaoMap, LiuYaoSetting, loadHexagramTexts } from '.'

function cast(moment: string, options: Partial<LiuYaoSetting> = {}): LiuYao {
  const [year, month, day, hour, minute] = moment.split(/[- :]/).map(Number)
  const setting = LiuYaoSetting.withDateTimeAndType(year, month, day, hour, minute)
  return LiuYao.core(Object.assign(setting, options))
}
const byNumber = (baoShu: number) => cast('2024-03-05 09:07', { _qiGuaMode: 1, baoShu })
const movingLines = (chart: LiuYao) =>
  chart.dongYao.flatMap((mark, index) => (mark ? [`${index + 1}${mark}`] : [])).join(' ')

test.each([
  // The plum blossoms: 辰 year, 12th month, 17th day, 申 hour.
  { moment: '2025-01-16 16:00', main: '泽火革', moving: '1○', changed: '泽山咸', nuclear: '天风姤' },
  // The peonies: 巳 year, 3rd month, 16th day, 卯 hour.
  { moment: '2025-04-13 06:00', main: '天风姤', moving: '5○', changed: '火风鼎', nuclear: '乾为天' },
  { moment: '2024-02-10 12:00', main: '山水蒙', moving: '2○', changed: '山地剥', nuclear: '地雷复' },
  // 闰二月 counts as the 2nd month: 卯 4 + 2 + 1 = 7 艮, with 子 1 = 8 坤.
  { moment: '2023-03-22 00:30', main: '山地剥', moving: '2×', changed: '山水蒙', nuclear: '坤为地' },
])('cast by the date $moment', ({ moment, ...expected }) => {
  const chart = cast(moment)
  expect({
    main: chart.benGua,
    moving: movingLines(chart),
    changed: chart.bianGua,
    nuclear: chart.huGua,
  }).toEqual(expected)
})

test('cast by number: each digit is a throw of the coins, the lowest line first', () => {
  const chart = byNumber(123456)
  expect(chart.yaoList).toEqual(['—', '--', '—', '—', '—', '--'])
  expect(movingLines(chart)).toBe('1○ 2×')
  expect(byNumber(111111).bianGua).toBe('坤为地')
  const still = byNumber(345678)
  expect([still.benGua, still.bianGua]).toEqual(['地天泰', '地天泰'])
  expect(still.bianGuaLiuQin).toEqual(still.benGuaLiuQin)
})

test.each([123450, 923456, 12345, 1234567, -12345, 0])('the number %i casts nothing', number => {
  expect(() => byNumber(number)).toThrow(`not "${number}"`)
})

test('without a moment there are no pillars, and so no chart, even for lines that were thrown', () => {
  const setting = LiuYaoSetting.withDateTimeAndType(-1, -1, -1, -1, -1)
  expect(() => LiuYao.core(Object.assign(setting, { _qiGuaMode: 1, baoShu: 123456 }))).toThrow(
    'wrong month -1',
  )
})

test('cast by hand: values outside the four kinds of line are brought into their range', () => {
  const chart = cast('2024-03-05 09:07', { _qiGuaMode: 2, yiYao: 5, erYao: -1, sanYao: 1, siYao: 2 })
  expect(chart.yaoList).toEqual(['--', '—', '--', '—', '—', '—'])
  expect(movingLines(chart)).toBe('1× 4○')
})

test('the pillars and what follows from them agree at the edges of day and year', () => {
  const late = (rule: number) => cast('2024-03-05 23:30', { _dayGanZhiSet: rule })
  expect([late(1).dayGanZhi, late(2).dayGanZhi, late(2).hourGanZhi]).toEqual(['己巳', '戊辰', '甲子'])
  expect([late(1).liuShen[0], late(2).liuShen[0]]).toEqual(['螣蛇', '勾陈'])
  // On the day of 立春, before its moment, year and month are still the old ones.
  const chart = cast('2024-02-04 10:00')
  expect(chart.baZi).toEqual(['癸卯', '乙丑', '戊戌', '丁巳'])
  expect([chart.baZiWuXing[0], chart.baZiNaYin[0], chart.baZiXunKong[0]]).toEqual(['水木', '金箔金', '辰巳'])
})

test.each([
  ['甲辰 丙寅 戊辰 丁巳', '2024-03-05 09:07', '辰'],
  ['甲辰 庚午 丁卯 乙巳', '2024-07-02 09:07', '午'],
  ['甲辰 戊辰 甲寅 丙寅', '2024-04-20 04:00', ''],
])('太极贵人 of %s: year, month, day and hour are asked in this order', (pillars, moment, expected) => {
  const chart = cast(moment)
  expect(chart.baZi.join(' ')).toBe(pillars)
  expect(chart.taiJiGuiRen).toBe(expected)
  expect(chart.toString()).toContain(`太极贵人:${expected}   天德贵人`)
})

test('the chart as text', () => {
  expect(byNumber(123456).toString().split('   \n')).toEqual([
    '\n公历:2024-03-05   农历:二〇二四年正月廿五   星期:周二',
    '八字:[甲辰, 丙寅, 戊辰, 丁巳]',
    '八字五行:[木土, 火木, 土土, 火火]',
    '八字纳音:[覆灯火, 炉中火, 大林木, 沙中土]',
    '上卦:兑(☱)',
    '下卦:离(☲)',
    '本卦:泽火革(䷰)',
    '变卦:泽风大过(䷛)',
    '互卦:天风姤(䷫)',
    '错卦:山水蒙(䷃)',
    '综卦:火风鼎(䷱)',
    '驿马:寅   天马:午   天元禄:巳   天乙贵人:丑未   太极贵人:辰   天德贵人:丁未   月德贵人:丙   符印:丑未   ' +
      '咸池:酉   天喜:戌   皇恩:未   文昌:申   华盖:辰   将星:子   灾煞:午   劫煞:巳   谋星:戌   天医:丑',
  ])
})

test('judgements and line texts are there once they are loaded', async () => {
  const chart = byNumber(111111)
  expect(() => chart.benGuaGuaCi).toThrow('loadHexagramTexts')
  await loadHexagramTexts()
  expect(chart.benGuaGuaCi).toBe('元，亨，利，贞。')
  expect([chart.benGuaYaoMing[5], chart.benGuaYaoCi[5]]).toEqual(['上九', '亢龙有悔。'])
  expect([chart.bianGuaYaoMing[0], chart.bianGuaYaoCi[0]]).toEqual(['初六', '履霜坚冰至。'])
  for (const [symbol, name] of Object.entries(LiuYaoMap.liuShiSiGua)) {
    expect(LiuYaoMap.liuShiSiGuaGuaCi[name]).toMatch(/[。？]$/)
    expect(LiuYaoMap.liuShiSiGuaLiuYaoYaoCi[symbol]).toHaveLength(6)
  }
})
