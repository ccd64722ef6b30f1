/*
 * Checks the lunar calendar against fixed dates and against itself. Expected values stand as plain
 * text, and results are mostly joined into one string, so a mismatch shows the whole row. Civil
 * texts go through the `lunar` helper, while lunar dates are built with `Lunar.fromYmd`. One test
 * needs no expected values: it compares neighbouring years where their tables overlap and converts
 * dates there and back.
 */
import { describe, expect, it } from 'vitest'
import { Lunar, LunarMonth, LunarYear, parseIsoText, Solar } from './index'

const lunar = (text: string): Lunar => Solar.fromDate(parseIsoText(text)!).getLunar()

describe('lunar years', () => {
  it('have the leap months of the published almanacs from 1900 to 2100', () => {
    // The list of a year begins in the 11th month of the year before, so the filter on `year`
    // keeps a leap month from being counted twice: the leap 11th month of 2033 also stands in the
    // list of 2034.
    const leapMonths = Array.from({ length: 201 }, (_, i) => LunarYear.fromYear(1900 + i)).flatMap(
      ({ year, months }) =>
        months
          .filter(month => month.year === year && month.month < 0)
          .map(({ month }) => `${year}:${-month}`),
    )
    expect(leapMonths.join(' ')).toBe(
      '1900:8 1903:5 1906:4 1909:2 1911:6 1914:5 1917:2 1919:7 1922:5 1925:4 1928:2 1930:6 1933:5 1936:3 1938:7 ' +
        '1941:6 1944:4 1947:2 1949:7 1952:5 1955:3 1957:8 1960:6 1963:4 1966:3 1968:7 1971:5 1974:4 1976:8 1979:6 ' +
        '1982:4 1984:10 1987:6 1990:5 1993:3 1995:8 1998:5 2001:4 2004:2 2006:7 2009:5 2012:4 2014:9 2017:6 2020:4 ' +
        '2023:2 2025:6 2028:5 2031:3 2033:11 2036:6 2039:5 2042:2 2044:7 2047:5 2050:3 2052:8 2055:6 2058:4 2061:3 ' +
        '2063:7 2066:5 2069:4 2071:8 2074:6 2077:4 2080:3 2082:7 2085:5 2088:4 2090:8 2093:6 2096:4 2099:2',
    )
  })

  it.each([
    '1900-01-31 1912-02-18 1949-01-29 1950-02-17 1954-02-03 1968-01-30 1976-01-31 1979-01-28 1984-02-02 1985-02-20',
    '1987-01-29 1988-02-17 1997-02-07 2000-02-05 2001-01-24 2007-02-18 2008-02-07 2012-01-23 2020-01-25 2023-01-22',
    '2024-02-10 2025-01-29 2026-02-17 2027-02-06 2028-01-26 2030-02-03 2033-01-31 2034-02-19 2100-02-09',
  ])('begin on %s', days => {
    // The row supplies the input too: the first four digits of each date are the lunar year whose
    // first day is looked up.
    const found = days.split(' ').map(day => Lunar.fromYmd(Number(day.slice(0, 4)), 1, 1).solar.toYmd())
    expect(found.join(' ')).toBe(days)
  })

  it('read the dates of history as the chronicles have them', () => {
    // The lunar year can lag behind the civil one: 1127-01-09 comes before lunar new year and
    // still belongs to 1126.
    const dates = [
      ['0618-06-18', '六一八年五月二十 甲子'],
      ['0755-12-16', '七五五年冬月初九 甲子'],
      ['0960-02-04', '九六〇年正月初五 乙巳'],
      ['1127-01-09', '一一二六年闰冬月廿五 丙辰'],
      ['1279-03-19', '一二七九年二月初六 癸未'],
      ['1368-01-23', '一三六八年正月初四 乙亥'],
      ['1582-10-15', '一五八二年九月十九 甲戌'],
      ['1911-10-10', '一九一一年八月十九 癸丑'],
      ['1978-09-17', '一九七八年八月十五 壬午'],
    ]
    expect(dates.map(([day]) => [day, `${lunar(day)} ${lunar(day).getDayInGanZhi()}`])).toEqual(dates)
  })

  it('agree with their neighbours on months and terms, and give every date back', () => {
    for (const start of [411, 620, 1640, 1958, 2030, 9980]) {
      for (let year = start; year < start + 18; year++) {
        const [own, next] = [LunarYear.fromYear(year), LunarYear.fromYear(year + 1)]
        // Position 24 is the 大雪 of the year itself, which is position 0 of the next table, so
        // seven terms are shared. The last four start from an estimate of 15.2184 days a term here
        // and from `calcQi` there, yet must give equal Julian days.
        expect(own.jieQiJulianDays.slice(24)).toEqual(next.jieQiJulianDays.slice(0, 7))
        // The months from the next winter solstice month on stand in both lists and must agree in
        // year, number, leap sign and length.
        const shared = own.months.filter(month => month.firstJulianDay >= next.months[0].firstJulianDay)
        expect(shared).toEqual(next.months.slice(0, shared.length))
        for (const { month, dayCount } of own.months.filter(each => each.year === year)) {
          const last = Lunar.fromYmd(year, month, dayCount)
          expect(`${last.solar.getLunar()}`).toBe(`${last}`)
          // The day after the last must be the first of a month, which fails if `dayCount` is off
          // by one.
          expect(last.next().day).toBe(1)
        }
      }
    }
  })

  it('step through months, leap months too', () => {
    // Leap 二月 is step 1, so 正月 of 2024 is step 12 and 二月 of 2025 step 25, not 24.
    const names = [1, 2, 12, 25].map(steps => `${LunarMonth.fromYm(2023, 2)!.next(steps)}`)
    expect(names).toEqual(['2023年闰二月(29)天', '2023年三月(29)天', '2024年正月(29)天', '2025年二月(29)天'])
    expect(`${LunarMonth.fromYm(2025, 2)!.next(-25)}`).toBe('2023年二月(30)天')
    expect(LunarMonth.fromYm(2023, -5)).toBeUndefined()
  })
})

describe('solar terms', () => {
  // A table runs past its year: the key 'LI_CHUN' in that of 2024 is the 立春 of 2025, apart from
  // the key '立春'.
  it.each([
    [2018, '立春', '2018-02-04 05:28:25'],
    [2020, '立春', '2020-02-04 17:03:12'],
    [2021, '立春', '2021-02-03 22:58:39'],
    [2023, '立春', '2023-02-04 10:42:21'],
    [2024, '立春', '2024-02-04 16:26:53'],
    [2024, 'LI_CHUN', '2025-02-03 22:10:13'],
  ])('of %d: %s at %s', (year, key, moment) => {
    expect(LunarYear.fromYear(year).terms.moments.get(key)!.toYmdHms()).toBe(moment)
  })

  it('are found around a moment, by the second or by the day', () => {
    const morning = lunar('2024-02-04T10:00')
    // 立春 comes at 16:26:53 on this day. By the second, the last term at 10:00 is still 大寒; with
    // `true` it is already 立春, so the next jie moves on to 惊蛰.
    const named = [
      morning.getPrevJieQi(),
      morning.getPrevJieQi(true),
      morning.getNextJieQi(),
      morning.getNextJie(true),
      morning.getPrevJie(),
      morning.getNextJie(),
    ]
    expect(named.join(' ')).toBe('大寒 立春 立春 惊蛰 小寒 立春')
    expect(lunar('2024-12-21T23:00').getJieQi()).toBe('冬至')
    expect(lunar('2024-12-31').getNextJie().getSolar().toYmdHms()).toBe('2025-01-05 10:32:31')
    expect(lunar('2024-12-22').getJieQi()).toBe('')
  })
})

describe('Lunar', () => {
  // Before and after the moment of 立春 (16:26:53), and between lunar new year and 立春.
  it.each([
    ['2024-02-04T16:26:52', '癸卯 甲辰 癸卯', '丙寅 乙丑'],
    ['2024-02-04T16:26:53', '癸卯 甲辰 甲辰', '丙寅 丙寅'],
    ['2023-01-25T12:00:00', '癸卯 壬寅 壬寅', '癸丑 癸丑'],
    ['2024-12-31T12:00:00', '甲辰 甲辰 甲辰', '丙子 丙子'],
    // Here officials let the year begin a month early: the pillar still waits for 立春.
    ['0238-01-20T12:00:00', '戊午 丁巳 丁巳', '癸丑 癸丑'],
  ])('%s has the year pillars %s and the month pillars %s', (text, years, months) => {
    // The three year pillars change at lunar new year, on the day of 立春 and at its moment; the two
    // month pillars on the day and at the moment of a jie.
    const moment = lunar(text)
    expect(
      [moment.getYearInGanZhi(), moment.getYearInGanZhiByLiChun(), moment.getYearInGanZhiExact()].join(' '),
    ).toBe(years)
    expect([moment.getMonthInGanZhi(), moment.getMonthInGanZhiExact()].join(' ')).toBe(months)
  })

  it('knows three ways to read the late 子 hour', () => {
    const pillars = (moment: Lunar) =>
      [
        moment.getDayInGanZhi(),
        moment.getDayInGanZhiExact(),
        moment.getDayInGanZhiExact2(),
        moment.getTimeInGanZhi(),
      ].join(' ')
    expect(pillars(lunar('2000-01-01T22:59'))).toBe('戊午 戊午 戊午 癸亥')
    // At 23:00 only the exact day pillar moves on. The hour is 甲子 both here and at 00:59, since
    // its stem follows the exact day under every convention.
    expect(pillars(lunar('2000-01-01T23:00'))).toBe('戊午 己未 戊午 甲子')
    expect(pillars(lunar('2000-01-02T00:59'))).toBe('己未 己未 己未 甲子')
  })

  it('writes its date', () => {
    // A leap month takes the season of the month it repeats: −2 gives index 1, hence 仲 and 春.
    const leap = Lunar.fromYmd(2023, -2, 1)
    expect([leap, leap.getMonthInChinese(), leap.getSeason(), leap.solar].join(' ')).toBe(
      '二〇二三年闰二月初一 闰二 仲春 2023-03-22',
    )
  })

  // The month is checked before the day, and the hour is refused only after the lunar date has
  // been accepted.
  it.each([
    [[2023, 13, 1, 0, 0, 0], 'wrong lunar year 2023 month 13'],
    [[2023, -3, 1, 0, 0, 0], 'wrong lunar year 2023 month -3'],
    [[2023, 1, 0, 0, 0, 0], 'lunar day must bigger than 0'],
    [[2023, 1, 30, 0, 0, 0], 'only 29 days in lunar year 2023 month 1'],
    [[2023, 1, 1, 25, 0, 0], 'wrong hour 25'],
  ] as const)('refuses %j', ([year, month, day, hour, minute, second], message) => {
    expect(() => Lunar.fromYmdHms(year, month, day, hour, minute, second)).toThrow(message)
  })
})
