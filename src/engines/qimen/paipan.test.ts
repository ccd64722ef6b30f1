import { expect, test } from 'vitest'
import { addHours, type CivilTime } from '../../calendar'
import { QiMenPaipan, QMUtil, QMWangShuai } from '.'

function cast(
  { year, month, day, hour, minute }: Omit<CivilTime, 'second'>,
  { reported = -1, method = 0, plate = 0, settings = {} as Record<string, number> } = {},
): QiMenPaipan {
  const chart = new QiMenPaipan({ getInt: key => settings[key] })
  chart.paipan(year, month, day, hour, minute, reported, method, plate)
  return chart
}
const jiaZiDay = { year: 2024, month: 1, day: 1, hour: 0, minute: 30 }

test('冬至上元 阳遁一局, the hour 甲子: everything stands at home', () => {
  const chart = cast(jiaZiDay)
  expect(chart).toMatchObject({
    panInfo: [true, '上元', '冬至', 1],
    shiGanZhi: '甲子',
    riGanZhi: '甲子',
    xunShouText: '甲子戊',
    zhiFu: '天蓬',
    zhiShi: '休门',
  })
  const rows = [...chart.gongInfoMap.values()].map(
    palace =>
      `${palace.gongWei} ${palace.tianPanGan}${palace.diPanGan} ${palace.jiuXing} ${palace.baMen} ${palace.baShen}`,
  )
  expect(rows).toEqual([
    '4 辛辛 天辅 杜门 六合',
    '9 乙乙 天英 景门 勾陈',
    '2 己己 禽芮 死门 朱雀',
    '7 丁丁 天柱 惊门 九地',
    '6 癸癸 天心 开门 九天',
    '1 戊戊 天蓬 休门 值符',
    '8 丙丙 天任 生门 腾蛇',
    '3 庚庚 天冲 伤门 太阴',
    '5 壬     ',
  ])
})

test('marks and patterns of the palaces', () => {
  const palaces = cast(jiaZiDay).gongInfoMap
  const having = (mark: 'isShiMa' | 'isShiKong' | 'isDiPanJiXing') =>
    [...palaces.values()].filter(palace => palace[mark]).map(palace => palace.gongWei)
  // The horse of 子 is 寅; the decade of 甲子 leaves out 戌 and 亥.
  expect(having('isShiMa')).toEqual(['8'])
  expect(having('isShiKong')).toEqual(['6'])
  expect(palaces.get('1')!.geJuList).toEqual(['青龙伏吟'])
  // 己 over 己, over the 壬 of the centre, and that 壬 over 己 again, for 天芮 carries it here.
  expect(palaces.get('2')!.geJuList).toEqual(['地户逢鬼', '地网高张', '反吟蛇刑'])
  expect(palaces.get('2')!.isTianPanJiXing).toBe(true)
  expect(QMUtil.getXunkongGW('乙亥')).toEqual([2, 7])
})

test.each([
  [1, 0],
  [7, 12],
  [12, 22],
  [0, 22],
  [25, 0],
])('the reported number %i stands for %i o’clock', (reported, hour) => {
  expect(cast(jiaZiDay, { reported }).dateTime).toMatchObject({ hour, minute: 30 })
})

test('parts beyond their range are carried over, but without a moment there is no plate', () => {
  expect(cast({ year: 2024, month: 2, day: 29, hour: 24, minute: 0 }).dateTime.toYmdHms()).toBe(
    '2024-03-01 00:00:00',
  )
  expect(() => cast({ year: -1, month: -1, day: -1, hour: -1, minute: -1 })).toThrow('wrong month -1')
})

test('in true solar time the clock still decides the term, and the sun the day', () => {
  const chart = new QiMenPaipan({ getInt: () => undefined })
  const termAndDay = (clockTime: CivilTime | undefined, method: number) => {
    chart.paipan(2024, 2, 4, 14, 18, -1, method, 0, clockTime)
    return [chart.panInfo[2], chart.riGanZhi, chart.shiGanZhi].join(' ')
  }
  // 立春 was at 16:27 by the clock.
  const clock = { year: 2024, month: 2, day: 4, hour: 17, minute: 30, second: 0 }
  for (const method of [0, 2, 3]) {
    expect(termAndDay(clock, method)).toBe('立春 戊戌 己未')
    expect(termAndDay(undefined, method)).toBe('大寒 戊戌 己未')
  }
})

test('the settings are read at every cast', () => {
  const settings: Record<string, number> = {}
  const chart = new QiMenPaipan({ getInt: key => settings[key] })
  const chiefPalace = () => {
    // The hour 甲戌 of a 甲 day, whose leader hides under 己.
    chart.paipan(2024, 1, 1, 20, 0, -1, 0, 0)
    return [...chart.gongInfoMap.values()].find(palace => palace.baShen === '值符')!.gongWei
  }
  expect(chiefPalace()).toBe('2')
  settings.qmLiujiaZhifuType = 1
  expect(chiefPalace()).toBe('1')
})

test('every hour of a year casts by every method on both plates', () => {
  const seen = new Set<string>()
  let moment: CivilTime = { year: 2023, month: 1, day: 1, hour: 0, minute: 30, second: 0 }
  for (; moment.year === 2023; moment = addHours(moment, 2)) {
    for (const method of [0, 1, 2, 3]) {
      for (const plate of [0, 1]) {
        const chart = cast(moment, { method, plate })
        const palaces = [...chart.gongInfoMap.values()]
        const stems = palaces.map(palace => palace.diPanGan).sort()
        const full = palaces.filter(
          palace => palace.baMen && palace.baShen && palace.jiuXing.trim() && palace.tianPanGan,
        )
        const isSound =
          chart.panInfo[3] >= 1 &&
          chart.panInfo[3] <= 9 &&
          new Set(stems).size === 9 &&
          full.length === (plate ? 9 : 8) &&
          palaces.every(palace => palace.yinGan && palace.geJuList.every(Boolean))
        if (!isSound) throw new Error(`${chart.dateTime.toYmdHms()}, method ${method}, plate ${plate}`)
        seen.add(`${chart.isYangdun} ${chart.panInfo[3]}`)
      }
    }
  }
  expect(seen.size).toBe(18)
})

test.each([
  [QMWangShuai.getBaMenWS('1', '申', '休门'), '旺.月相'],
  [QMWangShuai.getBaMenWS('5', '辰', '死门'), '旺.月旺'],
  [QMWangShuai.getBaMenWS('9', '子', '开门'), '死.月休'],
  [QMWangShuai.getBaMenWS('3', '辰', ''), ''],
  [QMWangShuai.getJiuXingWS('2', '酉', '禽芮'), '相.月旺'],
  [QMWangShuai.getJiuXingWS('5', '午', '天蓬'), '囚.月休'],
  [QMWangShuai.getJiuXingWS('5', '午', '  '), ''],
  [QMWangShuai.getTianGanWS('8', '甲'), '冠官'],
  [QMWangShuai.getTianGanWS('6', '甲'), '生养'],
  [QMWangShuai.getTianGanWS('4', '辛'), '死墓'],
  [QMWangShuai.getTianGanWS('5', '丙'), ''],
])('strength words: %s', (words, expected) => {
  expect(words).toBe(expected)
})
