/** What the calendar shows: pages of a month or a week, and the days on them. Days are Julian day numbers. */
import { dateOfDayNumber, dayNumber, daysOfMonth, HolidayUtil, Solar } from '../../calendar'
import { findWuWangDate, getWuWangDateList, type WuWangDate } from './earth-periods'

export type CalendarFormat = 'month' | 'week'

export const FIRST_DAY = dayNumber(2000, 1, 1)
export const LAST_DAY = dayNumber(2100, 12, 31)

interface PageKind {
  /** The page of a day; consecutive pages are one apart. */
  pageOf(day: number): number
  /** The days of the page from Monday on, whole weeks. Days of the months around it are missing from a month. */
  daysOf(page: number): readonly (number | undefined)[]
  /** The day that comes into view when another page is turned to. */
  turn(day: number, page: number): number
}

const WEEK = 7

const firstOfMonth = (page: number): number => dayNumber(Math.floor(page / 12), (page % 12) + 1, 1)

/** Julian days count weeks from a Monday. */
const weekOf = (day: number): number => Math.floor(day / WEEK)

export const PAGES: Readonly<Record<CalendarFormat, PageKind>> = {
  month: {
    pageOf(day) {
      const { year, month } = dateOfDayNumber(day)
      return year * 12 + month - 1
    },
    daysOf(page) {
      const first = firstOfMonth(page)
      const last = firstOfMonth(page + 1) - 1
      const start = weekOf(first) * WEEK
      return Array.from({ length: (weekOf(last) + 1) * WEEK - start }, (_, i) => {
        const day = start + i
        return day >= first && day <= last ? day : undefined
      })
    },
    turn: (_, page) => firstOfMonth(page),
  },
  week: {
    pageOf: weekOf,
    daysOf: page => Array.from({ length: WEEK }, (_, i) => page * WEEK + i),
    turn: (day, page) => withinCalendar(day + (page - weekOf(day)) * WEEK),
  },
}

export const withinCalendar = (day: number): number => Math.max(FIRST_DAY, Math.min(LAST_DAY, day))

/** The same day of the month in another month, or its last day where it is shorter. */
export function inMonth(day: number, year: number, month: number): number {
  return dayNumber(year, month, Math.min(dateOfDayNumber(day).day, daysOfMonth(year, month)))
}

export interface DayCell {
  readonly day: number
  readonly year: number
  readonly month: number
  readonly dayOfMonth: number
  /** The solar term, else a festival, lunar ones first, else the lunar day. */
  readonly name: string
  /** The name is that of a term or a festival. */
  readonly isHighlighted: boolean
  readonly pillar: string
  /** A statutory day off, or a working day that makes up for one. */
  readonly holiday: '休' | '班' | undefined
  /** Earth rules: 土王用事. */
  readonly isEarthDay: boolean
}

/** More signs have no room in a cell; the day's almanac has them. */
const LONGEST_NAME = 4

/** The names of the day's festivals; `other` adds the days of commemoration, which need `loadAlmanac`. */
export function getFestivals(solar: Solar, { other = false } = {}): string[] {
  const lunar = solar.getLunar()
  return [
    ...solar.getFestivals(),
    ...(other ? solar.getOtherFestivals() : []),
    ...lunar.getFestivals(),
    ...(other ? lunar.getOtherFestivals() : []),
  ]
}

/** The cells of a page. Holidays are known once the almanac has been loaded. */
export function cellsOf(
  format: CalendarFormat,
  page: number,
  knowsHolidays: boolean,
): (DayCell | undefined)[] {
  const periods = new Map<number, WuWangDate[]>()
  const periodsOf = (year: number): WuWangDate[] => {
    const found = periods.get(year) ?? getWuWangDateList(year)
    periods.set(year, found)
    return found
  }
  return PAGES[format].daysOf(page).map(day => {
    if (day === undefined) return undefined
    const date = dateOfDayNumber(day)
    const solar = Solar.fromYmd(date.year, date.month, date.day)
    const lunar = solar.getLunar()
    const festivals = [...lunar.getFestivals(), ...solar.getFestivals()]
    const special = lunar.getJieQi() || festivals.find(({ length }) => length <= LONGEST_NAME)
    const holiday = knowsHolidays ? HolidayUtil.getHoliday(solar.toYmd()) : undefined
    return {
      day,
      year: date.year,
      month: date.month,
      dayOfMonth: date.day,
      name: special ?? lunar.getDayInChinese(),
      isHighlighted: special !== undefined,
      pillar: lunar.getDayInGanZhi(),
      holiday: holiday && (holiday.isWork() ? '班' : '休'),
      isEarthDay: findWuWangDate(periodsOf(date.year), solar) !== undefined,
    }
  })
}
