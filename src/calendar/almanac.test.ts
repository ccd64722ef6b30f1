import { beforeAll, describe, expect, it } from 'vitest'
import { HolidayUtil, LunarUtil, loadAlmanac, parseIsoText, Solar } from './index'

const day = (text: string): Solar => Solar.fromDate(parseIsoText(text)!)

beforeAll(loadAlmanac)

describe('the almanac', () => {
  it('lists what suits a day and what to avoid', () => {
    expect(LunarUtil.getDayYi('己丑', '壬子').join(' ')).toBe(
      '交易 立券 纳财 安床 裁衣 造畜稠 安葬 谢土 启钻 除服 成服 修坟 立碑 移柩 入殓',
    )
    expect(LunarUtil.getDayJi('己丑', '壬子').join(' ')).toBe('开光 嫁娶 开市 动土 破土')
    expect([LunarUtil.getDayYi('己丑', '甲丑'), LunarUtil.getDayJi('', '甲子')]).toEqual([['无'], ['无']])
  })

  it('knows every pair of day and month pillar', () => {
    const lists = LunarUtil.jiaZiNames.flatMap(date =>
      LunarUtil.jiaZiNames.flatMap(month => [
        LunarUtil.getDayYi(month, date),
        LunarUtil.getDayJi(month, date),
      ]),
    )
    expect(lists.filter(list => list.length === 0 || list.some(name => !name))).toEqual([])
  })

  it.each([
    ['2024-03-01T12:00', '甲子 青龙 西南 正北 东北 东北 南 马 雨水 三候'],
    ['2024-03-02T12:00', '乙丑 明堂 西南 西南 西北 东北 东 羊 雨水 三候'],
    ['2024-02-04T01:00', '戊戌 司命 东北 东北 东南 正北 北 龙 立春 初候'],
    ['2024-02-09T12:00', '癸卯 朱雀 东南 东北 东南 正南 西 鸡 立春 二候'],
  ])('describes %s', (text, expected) => {
    const lunar = day(text).getLunar()
    const found = [
      lunar.getDayInGanZhi(),
      lunar.getDayTianShen(),
      lunar.getDayPositionYangGuiDesc(),
      lunar.getDayPositionFuDesc(),
      lunar.getDayPositionXiDesc(),
      lunar.getDayPositionCaiDesc(),
      lunar.getDaySha(),
      lunar.getDayChongShengXiao(),
      lunar.getHou(),
    ]
    expect(found.join(' ')).toBe(expected)
  })
})

describe('festivals', () => {
  it.each([
    ['2020-05-10', '母亲节'],
    ['2019-03-25', '全国中小学生安全教育日'],
    ['2020-10-01', '国庆节 国际老年人日 中秋节'],
    ['2024-02-09', '除夕'],
    ['2023-01-20', ''], // 腊月廿九, one day short of the year's end
    ['2023-01-21', '列宁逝世纪念日 除夕'],
    ['2024-04-03', '寒食节'],
    ['2024-03-15', '消费者权益日 春社'],
    ['2025-07-29', ''], // the fifth of the leap sixth month
  ])('of %s: %s', (text, expected) => {
    const solar = day(text)
    const lunar = solar.getLunar()
    const found = [
      solar.getFestivals(),
      solar.getOtherFestivals(),
      lunar.getFestivals(),
      lunar.getOtherFestivals(),
    ]
    expect(found.flat().join(' ')).toBe(expected)
  })
})

describe('holidays', () => {
  it.each([
    ['20020101', '2002-01-01 元旦节 2002-01-01'],
    ['2001-12-29', '2001-12-29 元旦节调休 2002-01-01'],
    ['2008-02-06', '2008-02-06 春节 2008-02-07'],
    ['2008-09-13', '2008-09-13 中秋节 2008-09-14'],
    ['2015-01-04', '2015-01-04 元旦节调休 2015-01-01'],
    ['2015-09-03', '2015-09-03 抗战胜利日 2015-09-03'],
    ['2018-06-16', 'undefined'], // a Saturday like any other
    ['2020-09-27', '2020-09-27 国庆中秋调休 2020-10-01'],
    ['2025-10-11', '2025-10-11 国庆中秋调休 2025-10-01'],
    ['2026-01-01', 'undefined'],
  ])('of %s', (text, expected) => expect(`${HolidayUtil.getHoliday(text)}`).toBe(expected))

  it('of a month, of all time, and of no time', () => {
    expect(HolidayUtil.findHolidaysForward('201510')).toHaveLength(8)
    expect(HolidayUtil.findHolidaysForward('').at(-1)!.day).toBe('2025-10-11')
    // The digits occur inside a record, but no day starts with them.
    expect([HolidayUtil.findForward('0120020101'), HolidayUtil.findForward('x')]).toEqual(['', undefined])
  })
})
