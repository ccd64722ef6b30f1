/** Writes an instant the way lists show it: "刚刚", "5 分钟前", "3 小时前", then the date. */
import { device } from '../platform'
import { DAY, HOUR, MINUTE } from './durations'

/** The moment is in milliseconds since 1970; a missing one, and 1970 itself, give an empty text. */
export function humanTime(moment: number | undefined, options: { withTime?: boolean } = {}): string {
  if (!moment) return ''
  const elapsed = device().clock.now() - moment
  if (elapsed >= DAY) return instantText(moment, options)
  if (elapsed >= HOUR) return `${Math.floor(elapsed / HOUR)} 小时前`
  if (elapsed < MINUTE) return '刚刚'
  return `${Math.floor(elapsed / MINUTE)} 分钟前`
}

/** The date in local time, "2024/05/01", and with the time of day after it. */
export function instantText(moment: number, { withTime = false } = {}): string {
  const date = new Date(moment)
  const two = (number: number) => String(number).padStart(2, '0')
  const day = `${date.getFullYear()}/${two(date.getMonth() + 1)}/${two(date.getDate())}`
  return withTime ? `${day} ${two(date.getHours())}:${two(date.getMinutes())}` : day
}
