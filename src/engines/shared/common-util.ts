/** Small helpers for texts and lists that several engines share. */
import type { Lunar, Solar } from '../../calendar'

const DIGITS = [...'零一二三四五六七八九']
const PLACES = ['', '十', '百', '千', '万', '十', '百', '千', '亿', '十', '百', '千']

export class CommonUtil {
  /** The number in Chinese numerals, up to twelve digits; 10 is written 一十. */
  static shuToHan(n: number): string {
    if (n === 0) return DIGITS[0]
    if (n < 0) return ''
    const digits = [...String(n)].map(Number)
    if (digits.length > PLACES.length) throw new Error(`${n} has more than ${PLACES.length} digits`)
    return digits
      .map((digit, index) => DIGITS[digit] + PLACES[digits.length - 1 - index])
      .join('')
      .replace(/零[千百十]/g, '零')
      .replace(/零+万/g, '万')
      .replace(/零+亿/g, '亿')
      .replace(/亿万/g, '亿零')
      .replace(/零+/g, '零')
      .replace(/零$/, '')
  }

  /** How often each text occurs, in the order of their first occurrence. */
  static getListIdentical(list: readonly string[]): Map<string, number> {
    const counts = new Map<string, number>()
    for (const item of list) counts.set(item, (counts.get(item) ?? 0) + 1)
    return counts
  }

  /** The texts that stand in only one of the two lists, those of the longer list first. */
  static getListUnlike(a: readonly string[], b: readonly string[]): string[] {
    const [longer, shorter] = b.length >= a.length ? [b, a] : [a, b]
    const counts = new Map(longer.map(item => [item, 1]))
    for (const item of shorter) counts.set(item, (counts.get(item) ?? 0) + 1)
    return [...counts].filter(([, count]) => count === 1).map(([item]) => item)
  }

  static removeDuplicates(list: readonly string[]): string[] {
    return [...new Set(list)]
  }

  /** 二〇二四年正月初一午时. The 子 hour is told apart, because it begins on the evening before. */
  static lunarStr(lunar: Lunar): string {
    return `${lunar.toString()}${hourName(lunar.hour)}`
  }

  /** 2024年2月4日9时 */
  static solarStr(solar: Solar): string {
    return `${solar.year}年${solar.month}月${solar.day}日${solar.hour}时`
  }

  /** Brings every value into the range of the four kinds of line, 0 to 3. */
  static packageList(list: readonly number[]): number[] {
    return list.map(value => Math.min(3, Math.max(0, value)))
  }

  /** The moving marks of six still lines. */
  static addCharToList(): string[] {
    return Array<string>(6).fill('')
  }
}

function hourName(hour: number): string {
  if (hour === 0) return '(早)子时'
  if (hour === 23) return '(晚)子时'
  return `${'丑寅卯辰巳午未申酉戌亥'[Math.floor((hour - 1) / 2)]}时`
}
