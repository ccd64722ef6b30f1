/** Writes an instant of the server in the device's own time: "yyyy-MM-dd HH:mm". */
import { twoDigits } from '../calendar'

export function formatInstant(instant: number, pattern: string): string {
  const date = new Date(instant)
  const parts: Readonly<Record<string, string>> = {
    yyyy: String(date.getFullYear()),
    MM: twoDigits(date.getMonth() + 1),
    dd: twoDigits(date.getDate()),
    HH: twoDigits(date.getHours()),
    mm: twoDigits(date.getMinutes()),
    ss: twoDigits(date.getSeconds()),
    SSS: String(date.getMilliseconds()).padStart(3, '0'),
  }
  return pattern.replace(/yyyy|MM|dd|HH|mm|SSS|ss/g, part => parts[part]!)
}
