/** One lunar year: its months with the leap month in place, and the solar terms around it. */
import { accurateTermNear, calcQi, calcShuo, J2000 } from './astronomy'
import { dayStamp, secondStamp } from './civil'
import { LEAP_ELEVENTH_YEARS, LEAP_TWELFTH_YEARS } from './eras'
import { LunarUtil } from './lunar-util'
import { Solar } from './solar'
import { TERM_KEYS } from './terms'

/** A solar term and its moment. */
export class JieQi {
  constructor(
    private name: string,
    private readonly solar: Solar,
  ) {}
  getName(): string {
    return this.name
  }
  setName(name: string): void {
    this.name = name
  }
  getSolar(): Solar {
    return this.solar
  }
  toString(): string {
    return this.name
  }
}

export class LunarMonth {
  constructor(
    readonly year: number,
    /** 1 to 12; a leap month is negative. */
    readonly month: number,
    readonly dayCount: number,
    /** The Julian day of the first day's noon. */
    readonly firstJulianDay: number,
  ) {}

  /** Nothing when that year has no such (leap) month. */
  static fromYm(year: number, month: number): LunarMonth | undefined {
    return LunarYear.fromYear(year).getMonth(month)
  }

  getYear(): number {
    return this.year
  }
  getMonth(): number {
    return this.month
  }
  getDayCount(): number {
    return this.dayCount
  }

  /** Leap months count. */
  next(months: number): LunarMonth {
    let from: LunarMonth = this
    let rest = months
    for (let year = this.year; ; year += Math.sign(months)) {
      const list = LunarYear.fromYear(year).months
      const position = list.findIndex(month => month.firstJulianDay === from.firstJulianDay)
      const found = list[position + rest]
      if (found) return found
      // The lists of neighbouring years overlap: the outermost month is found again in the next one.
      const edge = months > 0 ? list.length - 1 : 0
      rest -= edge - position
      from = list[edge]
    }
  }

  toString(): string {
    const leap = this.month < 0 ? '闰' : ''
    return `${this.year}年${leap}${LunarUtil.monthNames[Math.abs(this.month)]}月(${this.dayCount})天`
  }
}

/** The 31 terms of TERM_KEYS around one year. */
export interface TermTable {
  readonly julianDays: readonly number[]
  readonly moments: ReadonlyMap<string, Solar>
  /** The same as numbers for quick comparison: see `dayStamp` and `secondStamp`. */
  readonly days: readonly number[]
  readonly seconds: readonly number[]
}

const CACHE_SIZE = 160
const cache = new Map<number, LunarYear>()

export class LunarYear {
  /** 15 months from the 11th month of the year before, the one of the winter solstice. */
  readonly months: readonly LunarMonth[]
  private readonly termDays: readonly number[]
  private termTable: TermTable | undefined

  private constructor(readonly year: number) {
    this.termDays = daysOfTerms(year)
    this.months = monthsOf(year, this.termDays)
  }

  /** A lifetime of years stays in memory: luck cycles and lists of births walk through it. */
  static fromYear(year: number): LunarYear {
    let found = cache.get(year)
    if (!found) {
      found = new LunarYear(year)
      if (cache.size >= CACHE_SIZE) cache.delete(cache.keys().next().value!)
      cache.set(year, found)
    }
    return found
  }

  getYear(): number {
    return this.year
  }
  getMonths(): readonly LunarMonth[] {
    return this.months
  }
  /** Reckoned when first asked for: who only steps through months needs no moments. */
  get terms(): TermTable {
    this.termTable ??= termTable(this.termDays)
    return this.termTable
  }
  /** The moments of TERM_KEYS as Julian days. */
  get jieQiJulianDays(): readonly number[] {
    return this.terms.julianDays
  }

  getMonth(month: number): LunarMonth | undefined {
    return this.months.find(each => each.year === this.year && each.month === month)
  }

  toString(): string {
    return `${this.year}`
  }
}

/** The days of the 26 terms from the winter solstice of the year before, counted from J2000. */
function daysOfTerms(year: number): number[] {
  const summer = Math.floor((year - 2000) * 365.2422 + 180)
  let solstice = Math.floor((summer - 355 + 183) / 365.2422) * 365.2422 + 355
  if (calcQi(solstice) > summer) solstice -= 365.2422
  return Array.from({ length: 26 }, (_, i) => calcQi(solstice + 15.2184 * i))
}

function termTable(termDays: readonly number[]): TermTable {
  const julianDays = TERM_KEYS.map((_, i) => {
    const day = i === 0 ? termDays[0] - 15.2184 : i < 27 ? termDays[i - 1] : termDays[25] + 15.2184 * (i - 26)
    return accurateTermNear(day) + J2000
  })
  const moments = julianDays.map(Solar.fromJulianDay)
  return {
    julianDays,
    moments: new Map(moments.map((moment, i) => [TERM_KEYS[i], moment])),
    days: moments.map(dayStamp),
    seconds: moments.map(secondStamp),
  }
}

/** The month numbers from the month of the winter solstice on. */
const MONTH_NUMBERS = [11, 12, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10]

/** Two courts let the year begin a month early: in 9 to 23 and in 237 to 239. */
const startsYearEarly = (day: number): boolean =>
  (day >= 1724360 && day < 1729794) || (day >= 1807724 && day < 1808699)
/** The 12th month that stood twice when they went back. */
const isRepeatedTwelfth = (day: number): boolean => day === 1729794 || day === 1808699

function monthsOf(yearNumber: number, termDays: readonly number[]): LunarMonth[] {
  let newMoon = calcShuo(termDays[0])
  if (newMoon > termDays[0]) newMoon -= 29.53
  const newMoons = Array.from({ length: 16 }, (_, i) => calcShuo(newMoon + 29.5306 * i))
  const leap = leapPosition(yearNumber, newMoons, termDays)

  let year = yearNumber - 1
  let previous = 0
  return newMoons.slice(0, 15).map((first, i) => {
    const day = first + J2000
    const offset = i < leap ? i : i - 1
    const number = isRepeatedTwelfth(day) ? 12 : MONTH_NUMBERS[(offset + (startsYearEarly(day) ? 1 : 0)) % 12]
    if (number < previous) year++
    previous = number
    const month = i === leap ? -number : isRepeatedTwelfth(day) ? -11 : number
    return new LunarMonth(year, month, newMoons[i + 1] - first, day)
  })
}

/** The position of the leap month among the 15, or 16 when there is none. */
function leapPosition(year: number, newMoons: readonly number[], termDays: readonly number[]): number {
  if (LEAP_ELEVENTH_YEARS.includes(year)) return 13
  if (LEAP_TWELFTH_YEARS.includes(year)) return 14
  if (newMoons[13] > termDays[24]) return 16
  // Thirteen months between two winter solstices: the first one without a qi term is the leap month.
  let leap = 1
  while (leap < 13 && newMoons[leap + 1] > termDays[2 * leap]) leap++
  return leap
}
