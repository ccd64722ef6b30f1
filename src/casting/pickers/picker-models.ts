/** What the wheels of the date-time picker list: years, months and days, solar or lunar, within two bounds. */
import {
  type CivilTime,
  compareMoments,
  dateOfDayNumber,
  dayNumber,
  LunarMonth,
  LunarUtil,
  LunarYear,
  Solar,
  SolarMonth,
  twoDigits,
} from '../../calendar'

/** The date that the wheels show, in the picker's own calendar; a lunar leap month is negative. */
export interface WheelDate {
  readonly year: number
  readonly month: number
  readonly day: number
}

/**
 * The three date wheels are called left, middle and right. Turning one moves the date at once and keeps the others in
 * agreement; hour and minute stand for themselves.
 */
export abstract class CommonPickerModel {
  readonly leftList: readonly string[]
  middleList: readonly string[] = []
  rightList: readonly string[] = []
  /** The months and days behind the texts of their wheels. */
  monthValues: readonly number[] = []
  dayValues: readonly number[] = []
  currentTime: CivilTime
  currentLeftIndex = 0
  currentMiddleIndex = 0
  currentRightIndex = 0
  currentHourIndex: number
  currentMinuteIndex: number
  protected current: WheelDate
  readonly #first: WheelDate
  readonly #last: WheelDate

  constructor(
    time: CivilTime,
    readonly maxTime: CivilTime,
    readonly minTime: CivilTime,
  ) {
    this.#first = this.read(minTime)
    this.#last = this.read(maxTime)
    this.leftList = Array.from(
      { length: this.#last.year - this.#first.year + 1 },
      (_, i) => `${this.#first.year + i}年`,
    )
    this.currentTime = this.#withinBounds(time)
    this.currentHourIndex = this.currentTime.hour
    this.currentMinuteIndex = this.currentTime.minute
    this.current = this.read(this.currentTime)
    this.#fillLists()
  }

  setLeftIndex(index: number): void {
    this.#move({ ...this.current, year: this.#first.year + index })
  }

  setMiddleIndex(index: number): void {
    this.#move({ ...this.current, month: this.monthValues[index] })
  }

  setRightIndex(index: number): void {
    this.#move({ ...this.current, day: this.dayValues[index] })
  }

  /** The moment that all five wheels show. */
  get finalTime(): CivilTime {
    const { year, month, day } = this.currentTime
    return { year, month, day, hour: this.currentHourIndex, minute: this.currentMinuteIndex, second: 0 }
  }

  /** The months of a year in their order. */
  protected abstract monthsOf(year: number): readonly number[]
  protected abstract daysOf(year: number, month: number): readonly number[]
  protected abstract monthText(month: number): string
  protected abstract dayText(day: number): string
  protected abstract read(time: CivilTime): WheelDate
  protected abstract civilDate(date: WheelDate): WheelDate

  #move({ year, month, day }: WheelDate): void {
    const months = this.monthsOf(year)
    // A leap month that the year has not becomes the ordinary month of its number.
    const kept = [month, Math.abs(month)].find(candidate => months.includes(candidate)) ?? months[0]
    const lastDay = this.daysOf(year, kept).at(-1)!
    const date = this.civilDate({ year, month: kept, day: Math.min(day, lastDay) })
    const bounded = this.#withinBounds({ ...date, hour: 0, minute: 0, second: 0 })
    this.currentTime = { ...bounded, hour: 0, minute: 0, second: 0 }
    this.current = this.read(this.currentTime)
    this.#fillLists()
  }

  #withinBounds(time: CivilTime): CivilTime {
    if (compareMoments(time, this.maxTime) > 0) return this.maxTime
    return compareMoments(time, this.minTime) < 0 ? this.minTime : time
  }

  #fillLists(): void {
    const { year, month, day } = this.current
    const first = year === this.#first.year ? this.#first : undefined
    const last = year === this.#last.year ? this.#last : undefined
    const months = this.monthsOf(year)
    this.monthValues = months.slice(
      first && months.indexOf(first.month),
      last && months.indexOf(last.month) + 1,
    )
    const firstDay = first?.month === month ? first.day : 1
    const lastDay = last?.month === month ? last.day : Number.POSITIVE_INFINITY
    this.dayValues = this.daysOf(year, month).filter(value => value >= firstDay && value <= lastDay)
    this.middleList = this.monthValues.map(value => this.monthText(value))
    this.rightList = this.dayValues.map(value => this.dayText(value))
    this.currentLeftIndex = year - this.#first.year
    this.currentMiddleIndex = this.monthValues.indexOf(month)
    this.currentRightIndex = this.dayValues.indexOf(day)
  }
}

const TWELVE_MONTHS = Array.from({ length: 12 }, (_, i) => i + 1)

export class DatePickerModel extends CommonPickerModel {
  protected monthsOf(): readonly number[] {
    return TWELVE_MONTHS
  }
  /** The days that were lived: ten are missing in October 1582. */
  protected daysOf(year: number, month: number): readonly number[] {
    return new SolarMonth(year, month).getDays().map(({ day }) => day)
  }
  protected monthText(month: number): string {
    return `${month}月`
  }
  protected dayText(day: number): string {
    return `${day}日`
  }
  protected read({ year, month, day }: CivilTime): WheelDate {
    return { year, month, day }
  }
  /** One of the missing days becomes the day that the new calendar gave it: 10 October 1582 is the 20th. */
  protected civilDate({ year, month, day }: WheelDate): WheelDate {
    return dateOfDayNumber(dayNumber(year, month, day))
  }
}

export class LunarPickerModel extends CommonPickerModel {
  get currentLunar(): WheelDate {
    return this.current
  }

  protected monthsOf(year: number): readonly number[] {
    // The list also holds months of the years before and after.
    return LunarYear.fromYear(year)
      .getMonths()
      .filter(month => month.year === year)
      .map(({ month }) => month)
  }
  protected daysOf(year: number, month: number): readonly number[] {
    return Array.from({ length: LunarMonth.fromYm(year, month)!.dayCount }, (_, i) => i + 1)
  }
  protected monthText(month: number): string {
    return `${month < 0 ? '闰' : ''}${LunarUtil.monthNames[Math.abs(month)]}月`
  }
  protected dayText(day: number): string {
    return LunarUtil.dayNames[day]
  }
  protected read(time: CivilTime): WheelDate {
    const { year, month, day } = Solar.fromDate(time).getLunar()
    return { year, month, day }
  }
  protected civilDate({ year, month, day }: WheelDate): WheelDate {
    return dateOfDayNumber(LunarMonth.fromYm(year, month)!.firstJulianDay + day - 1)
  }
}

export const HOUR_TEXTS: readonly string[] = Array.from({ length: 24 }, (_, i) => `${twoDigits(i)}时`)
export const MINUTE_TEXTS: readonly string[] = Array.from({ length: 60 }, (_, i) => `${twoDigits(i)}分`)
