/**
 * The lunisolar reading of one civil moment: lunar date, pillars under every convention, the terms around it. At a
 * place it has two readings, for a solar term is one instant everywhere and is given in Beijing time: the clock decides
 * the year and month pillars and the terms, the sun at the place the day and hour pillars and the lunar date.
 */
import {
  avoidedActivities,
  clashingAnimal,
  dutySpirit,
  pentad,
  shaDirection,
  spiritDirection,
  suitableActivities,
} from './almanac'
import { dayStamp, secondStamp } from './civil'
import { EightChar } from './eight-char'
import { lunarFestivals, lunarOtherFestivals } from './festivals'
import { LunarUtil } from './lunar-util'
import { JieQi, type LunarMonth, LunarYear, type TermTable } from './lunar-year'
import { Solar } from './solar'
import { LI_CHUN, TERM_KEYS, termName } from './terms'
import {
  type BranchIndex,
  branchAt,
  dayPair,
  hourBranch,
  hourStem,
  modulo,
  monthStem,
  naYin,
  type Pillar,
  pillarOf,
  type StemIndex,
  stemAt,
  voidBranches,
} from './vocabulary'

const SEASONS = ['孟', '仲', '季']
const YEAR_DIGITS = '〇一二三四五六七八九'

export class Lunar {
  readonly year: number
  /** 1 to 12; a leap month is negative. */
  readonly month: number
  readonly hour: number
  readonly minute: number

  readonly timeGanIndex: StemIndex
  readonly timeZhiIndex: BranchIndex
  /** The day changes at midnight. */
  readonly dayGanIndex: StemIndex
  readonly dayZhiIndex: BranchIndex
  /** From 23:00 on it is the next day. */
  readonly dayGanIndexExact: StemIndex
  readonly dayZhiIndexExact: BranchIndex
  /** The same as the plain pair. */
  readonly dayGanIndexExact2: StemIndex
  readonly dayZhiIndexExact2: BranchIndex
  /** The month changes on the civil day of a jie term. */
  readonly monthGanIndex: StemIndex
  readonly monthZhiIndex: BranchIndex
  /** The month changes at the moment of a jie term. */
  readonly monthGanIndexExact: StemIndex
  readonly monthZhiIndexExact: BranchIndex
  /** The year changes at lunar new year. */
  readonly yearGanIndex: StemIndex
  readonly yearZhiIndex: BranchIndex
  /** The year changes on the civil day of 立春. */
  readonly yearGanIndexByLiChun: StemIndex
  readonly yearZhiIndexByLiChun: BranchIndex
  /** The year changes at the moment of 立春. */
  readonly yearGanIndexExact: StemIndex
  readonly yearZhiIndexExact: BranchIndex
  readonly weekIndex: number
  eightChar: EightChar | undefined

  private constructor(
    month: LunarMonth,
    readonly day: number,
    /** True solar time where the chart has a place. */
    readonly solar: Solar,
    /** The same moment by Beijing's clock. */
    readonly clock: Solar,
    /** The year of the clock's Gregorian date, whatever its lunar year. */
    private readonly terms: TermTable,
  ) {
    this.year = month.year
    this.month = month.month
    this.hour = solar.hour
    this.minute = solar.minute
    const today = dayStamp(clock)
    const now = secondStamp(clock)

    this.yearGanIndex = modulo(this.year - 4, 10)
    this.yearZhiIndex = modulo(this.year - 4, 12)
    const yearByDay = clock.year - (today < terms.days[LI_CHUN] ? 5 : 4)
    this.yearGanIndexByLiChun = modulo(yearByDay, 10)
    this.yearZhiIndexByLiChun = modulo(yearByDay, 12)
    const yearByMoment = clock.year - (now < terms.seconds[LI_CHUN] ? 5 : 4)
    this.yearGanIndexExact = modulo(yearByMoment, 10)
    this.yearZhiIndexExact = modulo(yearByMoment, 12)

    this.monthZhiIndex = monthBranch(terms.days, today)
    this.monthGanIndex = monthStem(this.yearGanIndexByLiChun, this.monthZhiIndex)
    this.monthZhiIndexExact = monthBranch(terms.seconds, now)
    this.monthGanIndexExact = monthStem(this.yearGanIndexExact, this.monthZhiIndexExact)

    const pair = dayPair(dayStamp(solar))
    this.dayGanIndex = pair % 10
    this.dayZhiIndex = pair % 12
    this.dayGanIndexExact2 = this.dayGanIndex
    this.dayZhiIndexExact2 = this.dayZhiIndex
    const late = this.hour === 23 ? 1 : 0
    this.dayGanIndexExact = (pair + late) % 10
    this.dayZhiIndexExact = (pair + late) % 12

    // The hour's stem follows the day that begins at 23:00, whatever convention the day pillar follows.
    this.timeZhiIndex = hourBranch(this.hour)
    this.timeGanIndex = hourStem(this.dayGanIndexExact, this.timeZhiIndex)
    this.weekIndex = solar.getWeek()
  }

  /** Without `clock`, the moment itself is Beijing time. */
  static fromSolar(solar: Solar, clock = solar): Lunar {
    const { months } = LunarYear.fromYear(solar.year)
    const { terms } = LunarYear.fromYear(clock.year)
    const today = dayStamp(solar)
    let i = 0
    while (i < months.length - 1 && months[i + 1].firstJulianDay <= today) i++
    return new Lunar(months[i], today - months[i].firstJulianDay + 1, solar, clock, terms)
  }

  /** A leap month is negative. Fails with a text that says what is wrong. */
  static fromYmdHms(
    year: number,
    month: number,
    day: number,
    hour: number,
    minute: number,
    second: number,
  ): Lunar {
    const found = LunarYear.fromYear(year).getMonth(month)
    if (!found) throw new Error(`wrong lunar year ${year} month ${month}`)
    if (day < 1) throw new Error('lunar day must bigger than 0')
    if (day > found.dayCount) {
      throw new Error(`only ${found.dayCount} days in lunar year ${year} month ${month}`)
    }
    const noon = Solar.fromJulianDay(found.firstJulianDay + day - 1)
    const solar = Solar.fromYmdHms(noon.year, noon.month, noon.day, hour, minute, second)
    return new Lunar(found, day, solar, solar, LunarYear.fromYear(noon.year).terms)
  }

  static fromYmd(year: number, month: number, day: number): Lunar {
    return Lunar.fromYmdHms(year, month, day, 0, 0, 0)
  }

  next(days = 1): Lunar {
    return Lunar.fromSolar(this.solar.nextDay(days), this.clock.nextDay(days))
  }

  /** The 31 terms from the 大雪 of the year before to the 惊蛰 of the next, by TERM_KEYS. */
  get jieQiTable(): ReadonlyMap<string, Solar> {
    return this.terms.moments
  }

  getSolar(): Solar {
    return this.solar
  }
  /** One for each moment, shared by all who ask: set its sect right before reading. */
  getEightChar(): EightChar {
    this.eightChar ??= new EightChar(this)
    return this.eightChar
  }
  getBaZi(): Pillar[] {
    const eightChar = this.getEightChar()
    return [eightChar.getYear(), eightChar.getMonth(), eightChar.getDay(), eightChar.getTime()]
  }

  /** The term that falls on this civil day, or ''. */
  getJieQi(): string {
    const position = this.terms.days.indexOf(dayStamp(this.clock))
    return position < 0 ? '' : termName(position)
  }
  getNextJieQi(): JieQi {
    return this.termAt(this.lastTerm(false) + 1)
  }
  /** With `wholeDay`, a term counts from the midnight before it. */
  getPrevJieQi(wholeDay = false): JieQi {
    return this.termAt(this.lastTerm(wholeDay))
  }
  getNextJie(wholeDay = false): JieQi {
    const next = this.lastTerm(wholeDay) + 1
    return this.termAt(next + (next % 2))
  }
  getPrevJie(wholeDay = false): JieQi {
    const last = this.lastTerm(wholeDay)
    return this.termAt(last - (last % 2))
  }
  private lastTerm(wholeDay: boolean): number {
    return wholeDay
      ? lastAtOrBefore(this.terms.days, dayStamp(this.clock))
      : lastAtOrBefore(this.terms.seconds, secondStamp(this.clock))
  }
  private termAt(position: number): JieQi {
    return new JieQi(termName(position), this.jieQiTable.get(TERM_KEYS[position])!)
  }

  getYearInGanZhi(): Pillar {
    return pillarOf(this.yearGanIndex, this.yearZhiIndex)
  }
  getYearInGanZhiByLiChun(): Pillar {
    return pillarOf(this.yearGanIndexByLiChun, this.yearZhiIndexByLiChun)
  }
  getYearInGanZhiExact(): Pillar {
    return pillarOf(this.yearGanIndexExact, this.yearZhiIndexExact)
  }
  getMonthInGanZhi(): Pillar {
    return pillarOf(this.monthGanIndex, this.monthZhiIndex)
  }
  getMonthInGanZhiExact(): Pillar {
    return pillarOf(this.monthGanIndexExact, this.monthZhiIndexExact)
  }
  getDayInGanZhi(): Pillar {
    return pillarOf(this.dayGanIndex, this.dayZhiIndex)
  }
  getDayInGanZhiExact(): Pillar {
    return pillarOf(this.dayGanIndexExact, this.dayZhiIndexExact)
  }
  getDayInGanZhiExact2(): Pillar {
    return pillarOf(this.dayGanIndexExact2, this.dayZhiIndexExact2)
  }
  getTimeInGanZhi(): Pillar {
    return pillarOf(this.timeGanIndex, this.timeZhiIndex)
  }

  getDayGan(): string {
    return stemAt(this.dayGanIndex)
  }
  getDayZhi(): string {
    return branchAt(this.dayZhiIndex)
  }
  getMonthZhi(): string {
    return branchAt(this.monthZhiIndex)
  }
  getTimeZhi(): string {
    return branchAt(this.timeZhiIndex)
  }

  getYearXunKong(): string {
    return voidBranches(this.getYearInGanZhi())
  }
  getYearXunKongExact(): string {
    return voidBranches(this.getYearInGanZhiExact())
  }
  getMonthXunKong(): string {
    return voidBranches(this.getMonthInGanZhi())
  }
  getMonthXunKongExact(): string {
    return voidBranches(this.getMonthInGanZhiExact())
  }
  getDayXunKong(): string {
    return voidBranches(this.getDayInGanZhi())
  }
  getDayXunKongExact(): string {
    return voidBranches(this.getDayInGanZhiExact())
  }
  getDayXunKongExact2(): string {
    return voidBranches(this.getDayInGanZhiExact2())
  }
  getTimeXunKong(): string {
    return voidBranches(this.getTimeInGanZhi())
  }

  getYearNaYin(): string {
    return naYin(this.getYearInGanZhi())
  }
  getMonthNaYin(): string {
    return naYin(this.getMonthInGanZhi())
  }
  getDayNaYin(): string {
    return naYin(this.getDayInGanZhi())
  }
  getTimeNaYin(): string {
    return naYin(this.getTimeInGanZhi())
  }

  getYear(): number {
    return this.year
  }
  getMonth(): number {
    return this.month
  }
  getDay(): number {
    return this.day
  }
  /** 二〇二三 */
  getYearInChinese(): string {
    return `${this.year}`.replace(/\d/g, digit => YEAR_DIGITS[Number(digit)])
  }
  /** Without 月: 正, 闰四, 腊. */
  getMonthInChinese(): string {
    return (this.month < 0 ? '闰' : '') + LunarUtil.monthNames[Math.abs(this.month)]
  }
  getDayInChinese(): string {
    return LunarUtil.dayNames[this.day]
  }
  getWeekInChinese(): string {
    return LunarUtil.weekNames[this.weekIndex]
  }
  /** 孟春 for the first month to 季冬 for the twelfth. */
  getSeason(): string {
    const month = Math.abs(this.month) - 1
    return SEASONS[month % 3] + '春夏秋冬'[Math.floor(month / 3)]
  }
  toString(): string {
    return `${this.getYearInChinese()}年${this.getMonthInChinese()}月${this.getDayInChinese()}`
  }
  getFestivals(): string[] {
    return lunarFestivals(this)
  }
  getOtherFestivals(): string[] {
    return lunarOtherFestivals(this)
  }

  /** What suits the day, and what to avoid; both need `loadAlmanac`. */
  getDayYi(): string[] {
    return suitableActivities(this.getMonthInGanZhiExact(), this.getDayInGanZhi())
  }
  getDayJi(): string[] {
    return avoidedActivities(this.getMonthInGanZhiExact(), this.getDayInGanZhi())
  }
  getDayTianShen(): string {
    return dutySpirit(this.dayZhiIndex, this.monthZhiIndex)
  }
  getDayPositionYangGuiDesc(): string {
    return spiritDirection(this.dayGanIndex, 'yangNoble')
  }
  getDayPositionFuDesc(): string {
    return spiritDirection(this.dayGanIndex, 'fortune')
  }
  getDayPositionXiDesc(): string {
    return spiritDirection(this.dayGanIndex, 'joy')
  }
  getDayPositionCaiDesc(): string {
    return spiritDirection(this.dayGanIndex, 'wealth')
  }
  getDaySha(): string {
    return shaDirection(this.dayZhiIndex)
  }
  getDayChongShengXiao(): string {
    return clashingAnimal(this.dayZhiIndex)
  }
  /** The third of the solar term: 立春 初候. */
  getHou(): string {
    const term = this.getPrevJieQi(true)
    return `${term.getName()} ${pentad(this.clock.subtract(term.getSolar()))}`
  }
}

function lastAtOrBefore(stamps: readonly number[], stamp: number): number {
  let position = stamps.length - 1
  while (position > 0 && stamps[position] > stamp) position--
  return position
}

/** Every second term opens a month, the first of the table (大雪) that of 子. */
const monthBranch = (stamps: readonly number[], stamp: number): BranchIndex =>
  Math.floor(lastAtOrBefore(stamps, stamp) / 2) % 12
