/** The luck cycles of a birth: when luck starts, its ten-year cycles, their years and months. */
import type { Lunar } from './lunar'
import { LunarUtil } from './lunar-util'
import type { Solar } from './solar'
import {
  hourBranch,
  isYang,
  monthStem,
  type Pillar,
  pairAt,
  pairIndex,
  pillarOf,
  stemIndex,
} from './vocabulary'

/** The time from birth to the start of luck. */
interface Start {
  readonly years: number
  readonly months: number
  readonly days: number
  readonly hours: number
}

/** Three days of distance are a year of life. */
function startByMinutes(from: Solar, to: Solar): Start {
  const minutes = to.subtractMinute(from)
  return {
    years: Math.floor(minutes / 4320),
    months: Math.floor((minutes % 4320) / 360),
    days: Math.floor((minutes % 360) / 12),
    hours: (minutes % 12) * 2,
  }
}

/** The same in whole two-hour periods, each worth ten days. The late 子 hour counts as the end of its day. */
function startByPeriods(from: Solar, to: Solar): Start {
  const period = (moment: Solar) => (moment.hour === 23 ? 11 : hourBranch(moment.hour))
  const periods = to.subtract(from) * 12 + period(to) - period(from)
  const months = Math.floor(periods / 3)
  return { years: Math.floor(months / 12), months: months % 12, days: (periods % 3) * 10, hours: 0 }
}

export class Yun {
  readonly startYear: number
  readonly startMonth: number
  readonly startDay: number
  readonly startHour: number
  /** Whether the cycles run forward through the sixty pairs. */
  readonly forward: boolean

  /** Gender 1 is male. Sect 2 counts in minutes. */
  constructor(
    readonly lunar: Lunar,
    gender: number,
    sect: number,
  ) {
    this.forward = isYang(lunar.yearGanIndexExact) === (gender === 1)
    const birth = lunar.clock
    const [from, to] = this.forward
      ? [birth, lunar.getNextJie().getSolar()]
      : [lunar.getPrevJie().getSolar(), birth]
    const start = sect === 2 ? startByMinutes(from, to) : startByPeriods(from, to)
    this.startYear = start.years
    this.startMonth = start.months
    this.startDay = start.days
    this.startHour = start.hours
  }

  getStartYear(): number {
    return this.startYear
  }
  getStartMonth(): number {
    return this.startMonth
  }
  getStartDay(): number {
    return this.startDay
  }
  getStartHour(): number {
    return this.startHour
  }
  isForward(): boolean {
    return this.forward
  }

  getStartSolar(): Solar {
    return this.lunar.clock
      .nextYear(this.startYear)
      .nextMonth(this.startMonth)
      .nextDay(this.startDay)
      .nextHour(this.startHour)
  }

  getDaYun(): DaYun[] {
    return this.getDaYunBy(10)
  }
  /** The first entry is the time from birth to the year before luck starts. */
  getDaYunBy(count: number): DaYun[] {
    const birthYear = this.lunar.clock.year
    const firstYear = this.getStartSolar().year
    return Array.from({ length: count }, (_, index) => {
      if (index === 0) return new DaYun(this, 0, birthYear, firstYear - 1, 1)
      const startYear = firstYear + (index - 1) * 10
      return new DaYun(this, index, startYear, startYear + 9, startYear - birthYear + 1)
    })
  }
}

/** A ten-year cycle. */
export class DaYun {
  readonly lunar: Lunar
  constructor(
    readonly yun: Yun,
    readonly index: number,
    readonly startYear: number,
    readonly endYear: number,
    /** The birth year counts as age 1. */
    readonly startAge: number,
  ) {
    this.lunar = yun.lunar
  }

  getIndex(): number {
    return this.index
  }
  getStartYear(): number {
    return this.startYear
  }
  getEndYear(): number {
    return this.endYear
  }
  getStartAge(): number {
    return this.startAge
  }

  /** The pairs after (or before) the birth month's; '' before luck starts. */
  getGanZhi(): Pillar {
    if (this.index < 1) return ''
    const steps = this.yun.forward ? this.index : -this.index
    return pairAt(pairIndex(this.lunar.getMonthInGanZhiExact()) + steps)
  }

  getLiuNian(): LiuNian[] {
    return this.eachYear((index, year, age) => new LiuNian(this, index, year, age))
  }
  /** A cycle has the years it has, whatever count is asked for. */
  getLiuNianBy(_count: number): LiuNian[] {
    return this.getLiuNian()
  }
  getXiaoYun(): XiaoYun[] {
    return this.eachYear((index, year, age) => new XiaoYun(this, index, year, age))
  }
  getXiaoYunBy(_count: number): XiaoYun[] {
    return this.getXiaoYun()
  }
  private eachYear<T>(make: (index: number, year: number, age: number) => T): T[] {
    const length = Math.max(0, this.endYear - this.startYear + 1)
    return Array.from({ length }, (_, i) => make(i, this.startYear + i, this.startAge + i))
  }
}

/** A year of a cycle, as it appears under a pillar. */
abstract class CycleYear {
  readonly lunar: Lunar
  constructor(
    readonly daYun: DaYun,
    readonly index: number,
    readonly year: number,
    readonly age: number,
  ) {
    this.lunar = daYun.lunar
  }

  abstract getGanZhi(): Pillar

  getIndex(): number {
    return this.index
  }
  getYear(): number {
    return this.year
  }
  getAge(): number {
    return this.age
  }
  getXunKong(): string {
    return LunarUtil.getXunKong(this.getGanZhi())
  }
}

export class LiuNian extends CycleYear {
  getGanZhi(): Pillar {
    return pairAt(this.year - 4)
  }
  getLiuYue(): LiuYue[] {
    return Array.from({ length: 12 }, (_, index) => new LiuYue(this, index))
  }
}

/** Minor luck: a pair for each year of age, counted from the birth hour's. */
export class XiaoYun extends CycleYear {
  get forward(): boolean {
    return this.daYun.yun.forward
  }
  getGanZhi(): Pillar {
    return pairAt(pairIndex(this.lunar.getTimeInGanZhi()) + (this.forward ? this.age : -this.age))
  }
}

/** A month of a year; index 0 is the month of 寅. */
export class LiuYue {
  constructor(
    readonly liuNian: LiuNian,
    readonly index: number,
  ) {}

  getIndex(): number {
    return this.index
  }
  getGanZhi(): Pillar {
    const branch = this.index + 2
    return pillarOf(monthStem(stemIndex(this.liuNian.getGanZhi()[0]), branch), branch)
  }
  getXunKong(): string {
    return LunarUtil.getXunKong(this.getGanZhi())
  }
  /** Without 月. */
  getMonthInChinese(): string {
    return LunarUtil.monthNames[this.index + 1]
  }
}
