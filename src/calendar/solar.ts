/** The civil moment on which the whole calendar stands, read as the clock of China Standard Time. */
import {
  addDays,
  addHours,
  type CivilTime,
  clockText,
  compareMoments,
  dateOfDayNumber,
  dateText,
  dayNumber,
  daysOfMonth,
  isLeapYear,
  isMissingDay,
  lastDayOfMonth,
  weekdayOf,
} from './civil'
import { solarFestivals, solarOtherFestivals } from './festivals'
import { Lunar } from './lunar'
import { LunarUtil } from './lunar-util'
import { findMoments } from './pillar-search'
import { modulo, type Pillar } from './vocabulary'

const missingDay = (year: number, month: number, day: number): Error =>
  new Error(`wrong solar year ${year} month ${month} day ${day}`)

export const SolarUtil = {
  getDaysOfMonth: daysOfMonth,

  getDaysOfYear: (year: number): number => (year === 1582 ? 355 : isLeapYear(year) ? 366 : 365),

  /** The ordinal of the date within its year; 1 January is 1. */
  getDaysInYear(year: number, month: number, day: number): number {
    if (isMissingDay(year, month, day)) throw missingDay(year, month, day)
    return dayNumber(year, month, day) - dayNumber(year, 1, 1) + 1
  },

  /** Days from the first date to the second, negative when the second is earlier. */
  getDaysBetween: (y1: number, m1: number, d1: number, y2: number, m2: number, d2: number): number =>
    dayNumber(y2, 1, 1) -
    dayNumber(y1, 1, 1) +
    SolarUtil.getDaysInYear(y2, m2, d2) -
    SolarUtil.getDaysInYear(y1, m1, d1),
}

/** One month of one year. */
export class SolarMonth {
  constructor(
    readonly year: number,
    readonly month: number,
  ) {}

  static fromDate(date: Pick<CivilTime, 'year' | 'month'>): SolarMonth {
    return new SolarMonth(date.year, date.month)
  }

  next(months: number): SolarMonth {
    const total = this.year * 12 + this.month - 1 + months
    return new SolarMonth(Math.floor(total / 12), modulo(total, 12) + 1)
  }

  /** The days of the month at midnight: 21 of them in October 1582. */
  getDays(): Solar[] {
    const first = Solar.fromYmd(this.year, this.month, 1)
    return Array.from({ length: daysOfMonth(this.year, this.month) }, (_, i) => first.nextDay(i))
  }

  toString(): string {
    return `${this.year}-${this.month}`
  }
}

export class Solar implements CivilTime {
  private constructor(
    readonly year: number,
    readonly month: number,
    readonly day: number,
    readonly hour: number,
    readonly minute: number,
    readonly second: number,
  ) {}

  /** For what users enter: fails with a text that says what is wrong. */
  static fromYmdHms(
    year: number,
    month: number,
    day: number,
    hour: number,
    minute: number,
    second: number,
  ): Solar {
    const parts = [year, month, day, hour, minute, second]
    // A part that is no number is neither too small nor too large, and would pass all that follows.
    if (!parts.every(Number.isFinite)) throw new Error(`wrong moment ${parts.join(' ')}`)
    if (isMissingDay(year, month, day)) throw missingDay(year, month, day)
    if (month < 1 || month > 12) throw new Error(`wrong month ${month}`)
    if (day < 1) throw new Error(`wrong day ${day}`)
    if (day > lastDayOfMonth(year, month)) {
      throw new Error(`only ${daysOfMonth(year, month)} days in solar year ${year} month ${month}`)
    }
    if (hour < 0 || hour > 23) throw new Error(`wrong hour ${hour}`)
    if (minute < 0 || minute > 59) throw new Error(`wrong minute ${minute}`)
    if (second < 0 || second > 59) throw new Error(`wrong second ${second}`)
    return new Solar(year, month, day, hour, minute, second)
  }

  static fromYmd(year: number, month: number, day: number): Solar {
    return Solar.fromYmdHms(year, month, day, 0, 0, 0)
  }

  /** Takes a reading of a clock as it stands. */
  static fromDate(moment: CivilTime): Solar {
    return new Solar(moment.year, moment.month, moment.day, moment.hour, moment.minute, moment.second)
  }

  /** The moment of a Julian day, to the nearest second. */
  static fromJulianDay(julianDay: number): Solar {
    let day = Math.floor(julianDay + 0.5)
    const hours = (julianDay + 0.5 - day) * 24
    let hour = Math.floor(hours)
    const minutes = (hours - hour) * 60
    let minute = Math.floor(minutes)
    let second = Math.round((minutes - minute) * 60)
    if (second > 59) {
      second = 0
      minute++
    }
    if (minute > 59) {
      minute = 0
      hour++
    }
    if (hour > 23) {
      hour = 0
      day++
    }
    const date = dateOfDayNumber(day)
    return new Solar(date.year, date.month, date.day, hour, minute, second)
  }

  /**
   * The moments from 1700 on that bear the four pillars, the earliest first. Sect 1 counts the hour from 23:00 to the
   * next day.
   */
  static fromBaZi(year: Pillar, month: Pillar, day: Pillar, time: Pillar, sect: number): Solar[] {
    return findMoments([year, month, day, time], sect)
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
  getHour(): number {
    return this.hour
  }
  getMinute(): number {
    return this.minute
  }
  getSecond(): number {
    return this.second
  }

  getJulianDay(): number {
    const dayFraction = ((this.second / 60 + this.minute) / 60 + this.hour) / 24
    return dayNumber(this.year, this.month, this.day) - 0.5 + dayFraction
  }

  /** 0 = Sunday to 6 = Saturday. */
  getWeek(): number {
    return weekdayOf(this.year, this.month, this.day)
  }
  getWeekInChinese(): string {
    return LunarUtil.weekNames[this.getWeek()]
  }

  toYmd(): string {
    return dateText(this)
  }
  toYmdHms(): string {
    return `${dateText(this)} ${clockText(this)}`
  }
  toString(): string {
    return this.toYmd()
  }

  getLunar(): Lunar {
    return Lunar.fromSolar(this)
  }

  getFestivals(): string[] {
    return solarFestivals(this)
  }
  /** Days of commemoration; needs `loadAlmanac`. */
  getOtherFestivals(): string[] {
    return solarOtherFestivals(this)
  }

  next(days: number): Solar {
    return this.nextDay(days)
  }
  nextDay(days: number): Solar {
    return Solar.fromDate(addDays(this, days))
  }
  nextHour(hours: number): Solar {
    return Solar.fromDate(addHours(this, hours))
  }
  /** The same day some months on, cut back to the length of that month. */
  nextMonth(months: number): Solar {
    const { year, month } = new SolarMonth(this.year, this.month).next(months)
    return this.onDate(year, month, Math.min(this.day, lastDayOfMonth(year, month)))
  }
  nextYear(years: number): Solar {
    const year = this.year + years
    return this.onDate(
      year,
      this.month,
      this.month === 2 && this.day > 28 && !isLeapYear(year) ? 28 : this.day,
    )
  }
  private onDate(year: number, month: number, day: number): Solar {
    const livedDay = isMissingDay(year, month, day) ? day + 10 : day
    return Solar.fromYmdHms(year, month, livedDay, this.hour, this.minute, this.second)
  }

  /** Civil days from the other date to this one. */
  subtract(other: Solar): number {
    return SolarUtil.getDaysBetween(other.year, other.month, other.day, this.year, this.month, this.day)
  }
  subtractMinute(other: Solar): number {
    return this.subtract(other) * 1440 + (this.hour - other.hour) * 60 + this.minute - other.minute
  }
  isAfter(other: Solar): boolean {
    return compareMoments(this, other) > 0
  }
}
