/** The periods of the order statistics and what is reckoned from their days. A day is a calendar date, nothing more. */
import { addDays, type CivilTime, dateText } from '../../calendar'
import type { OrderStatisticsData } from '../../servers'

/** Dates as "2024-05-01", both included. */
export interface Period {
  readonly start: string
  readonly end: string
}

export const PERIODS = ['本月', '7天', '30天', '90天'] as const
export type PeriodName = (typeof PERIODS)[number]

export function periodOf(name: PeriodName, now: CivilTime): Period {
  const start = name === '本月' ? { ...now, day: 1 } : addDays(now, 1 - Number.parseInt(name, 10))
  return { start: dateText(start), end: dateText(now) }
}

/** The days of the period, the newest first. */
export const daysWithin = (
  days: readonly OrderStatisticsData[],
  { start, end }: Period,
): OrderStatisticsData[] =>
  days.filter(({ day }) => day >= start && day <= end).sort((a, b) => (a.day < b.day ? 1 : -1))

export interface Totals {
  readonly orders: number
  readonly amount: number
  readonly average: number
}

export function totalsOf(days: readonly Pick<OrderStatisticsData, 'orderCount' | 'totalAmount'>[]): Totals {
  const orders = days.reduce((sum, day) => sum + day.orderCount, 0)
  const amount = days.reduce((sum, day) => sum + day.totalAmount, 0)
  return { orders, amount, average: orders < 1 ? 0 : amount / orders }
}

const HIGHEST_BAR = 120

export function barHeights(days: readonly Pick<OrderStatisticsData, 'orderCount'>[]): number[] {
  const most = Math.max(0, ...days.map(day => day.orderCount))
  return days.map(day => (most < 1 ? 0 : (HIGHEST_BAR * day.orderCount) / most))
}

/** Whether a number can be read in its bar: a digit is some 7 pixels wide and 14 high. */
export const hasRoomFor = (count: number, width: number, height: number): boolean =>
  height >= 14 && width >= 7 * String(count).length + 2

export const yuan = (amount: number): string => `¥${Math.round(amount)}`
