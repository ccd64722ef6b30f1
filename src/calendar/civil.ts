/**
 * Reckoning with civil moments: six numbers as a clock on the wall shows them, never a `Date`, which shifts
 * hours where summer time changes. Dates before 15 October 1582 are Julian, later ones Gregorian.
 */
import type { CivilTime } from '../platform'
import { modulo } from './vocabulary'

export type { CivilTime }

/** The days 5 to 14 October 1582 were never lived. */
export const isMissingDay = (year: number, month: number, day: number): boolean =>
  year === 1582 && month === 10 && day > 4 && day < 15

export const isLeapYear = (year: number): boolean =>
  year % 4 === 0 && (year < 1600 || year % 100 !== 0 || year % 400 === 0)

export function daysOfMonth(year: number, month: number): number {
  if (month === 2) return isLeapYear(year) ? 29 : 28
  if (year === 1582 && month === 10) return 21
  return month === 4 || month === 6 || month === 9 || month === 11 ? 30 : 31
}

/** The number of the month's last day: 31 in October 1582 too, which had only 21. */
export const lastDayOfMonth = (year: number, month: number): number =>
  year === 1582 && month === 10 ? 31 : daysOfMonth(year, month)

/** Whether a clock ever showed it: no 30 February, no 25 o'clock, none of the missing days. */
export const isRealMoment = ({ year, month, day, hour, minute, second }: CivilTime): boolean =>
  month >= 1 &&
  month <= 12 &&
  day >= 1 &&
  day <= lastDayOfMonth(year, month) &&
  !isMissingDay(year, month, day) &&
  hour >= 0 &&
  hour < 24 &&
  minute >= 0 &&
  minute < 60 &&
  second >= 0 &&
  second < 60

/** The Julian day of the date's noon, a whole number; consecutive days are one apart. */
export function dayNumber(year: number, month: number, day: number): number {
  const isGregorian = year * 372 + month * 31 + day >= 588829
  const y = month < 3 ? year - 1 : year
  const m = month < 3 ? month + 12 : month
  const century = Math.floor(y / 100)
  const correction = isGregorian ? 2 - century + Math.floor(century / 4) : 0
  return Math.floor(365.25 * (y + 4716)) + Math.floor(30.6001 * (m + 1)) + day + correction - 1524
}

/** Numbers that order moments by civil day, or to the second. */
export const dayStamp = ({ year, month, day }: CivilTime): number => dayNumber(year, month, day)
export const secondStamp = (moment: CivilTime): number =>
  dayStamp(moment) * 86400 + (moment.hour * 60 + moment.minute) * 60 + moment.second

/** The date whose noon has that Julian day. */
export function dateOfDayNumber(number: number): { year: number; month: number; day: number } {
  let z = number
  if (z >= 2299161) {
    const century = Math.floor((z - 1867216.25) / 36524.25)
    z += 1 + century - Math.floor(century / 4)
  }
  const b = z + 1524
  const c = Math.floor((b - 122.1) / 365.25)
  const d = Math.floor(365.25 * c)
  const e = Math.floor((b - d) / 30.601)
  const day = b - d - Math.floor(30.601 * e)
  return e < 14 ? { year: c - 4716, month: e - 1, day } : { year: c - 4715, month: e - 13, day }
}

/** 0 = Sunday to 6 = Saturday. */
export const weekdayOf = (year: number, month: number, day: number): number =>
  modulo(dayNumber(year, month, day) + 1, 7)

/** Steps by seconds, however many; negative ones go back. */
export function addSeconds(moment: CivilTime, seconds: number): CivilTime {
  const total = (moment.hour * 60 + moment.minute) * 60 + moment.second + seconds
  const days = Math.floor(total / 86400)
  const rest = total - days * 86400
  const { year, month, day } = dateOfDayNumber(dayNumber(moment.year, moment.month, moment.day) + days)
  return {
    year,
    month,
    day,
    hour: Math.floor(rest / 3600),
    minute: Math.floor(rest / 60) % 60,
    second: rest % 60,
  }
}
/** A two-hour period (时辰) is `addHours(moment, 2)`. */
export const addHours = (moment: CivilTime, hours: number): CivilTime => addSeconds(moment, hours * 3600)
export const addDays = (moment: CivilTime, days: number): CivilTime => addSeconds(moment, days * 86400)

/** Negative when `a` is earlier than `b`, 0 when they are the same second. */
export const compareMoments = (a: CivilTime, b: CivilTime): number =>
  a.year - b.year ||
  a.month - b.month ||
  a.day - b.day ||
  a.hour - b.hour ||
  a.minute - b.minute ||
  a.second - b.second

/** 7 becomes 07. */
export const twoDigits = (value: number): string => (value < 10 ? `0${value}` : `${value}`)
/** 2024-03-05 */
export const dateText = (date: { year: number; month: number; day: number }): string =>
  `${String(date.year).padStart(4, '0')}-${twoDigits(date.month)}-${twoDigits(date.day)}`
/** 07:08:09 */
export const clockText = (moment: CivilTime): string =>
  `${twoDigits(moment.hour)}:${twoDigits(moment.minute)}:${twoDigits(moment.second)}`
/** 2024-03-05T07:08:09.000, the ISO 8601 text of a local moment without zone. */
export const isoText = (moment: CivilTime, milliseconds = 0): string =>
  `${dateText(moment)}T${clockText(moment)}.${String(milliseconds).padStart(3, '0')}`

const ISO_PATTERN = /^(-?\d{4,6})-(\d\d)-(\d\d)(?:[T ](\d\d)(?::(\d\d)(?::(\d\d)(?:[.,]\d+)?)?)?)?$/
/**
 * Reads a local moment in ISO 8601 form; parts of a second are dropped. Nothing when the text is no such moment
 * or names a zone, which a civil moment has not.
 */
export function parseIsoText(text: string): CivilTime | undefined {
  const match = ISO_PATTERN.exec(text.trim())
  if (!match) return undefined
  const [year, month, day, hour, minute, second] = match.slice(1).map(part => Number(part ?? 0))
  const moment = { year, month, day, hour, minute, second }
  return isRealMoment(moment) ? moment : undefined
}
