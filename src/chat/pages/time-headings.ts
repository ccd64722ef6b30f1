/** Under which heading a conversation stands in the history. */
import { DAY } from '../../base'
import { device } from '../../platform'
import { text } from '../../ui'

/** The days from which on a heading holds. */
const HEADINGS: readonly (readonly [days: number, heading: (days: number) => string])[] = [
  [730, () => text('long-time-ago')],
  [365, () => text('last-year')],
  [60, days => `${Math.floor(days / 30)} ${text('months-ago')}`],
  [30, () => text('last-month')],
  [14, days => `${Math.floor(days / 7)} ${text('weeks-ago')}`],
  [7, () => text('last-week')],
  [4, () => `4 ${text('days-ago')}`],
  [Number.NEGATIVE_INFINITY, () => text('recently')],
]

export function timeHeading(createdAt: number): string {
  const days = Math.floor((device().clock.now() - createdAt) / DAY)
  return HEADINGS.find(([from]) => days >= from)![1](days)
}
