/** The festivals of a day, by the Gregorian and by the lunar calendar. */
import { almanac } from './almanac'
import { dayStamp, daysOfMonth } from './civil'
import type { Lunar } from './lunar'
import type { Solar } from './solar'
import { dayPair, modulo, type Table } from './vocabulary'

/** Keys are month-day. */
const SOLAR_FESTIVALS: Table = {
  '1-1': '元旦节',
  '2-14': '情人节',
  '3-8': '妇女节',
  '3-12': '植树节',
  '3-15': '消费者权益日',
  '4-1': '愚人节',
  '5-1': '劳动节',
  '5-4': '青年节',
  '6-1': '儿童节',
  '7-1': '建党节',
  '8-1': '建军节',
  '9-10': '教师节',
  '10-1': '国庆节',
  '10-31': '万圣节前夜',
  '11-1': '万圣节',
  '12-24': '平安夜',
  '12-25': '圣诞节',
}

/** Keys are month-week-weekday; week 0 is the last seven days of the month. */
const SOLAR_WEEK_FESTIVALS: Table = {
  '3-0-1': '全国中小学生安全教育日',
  '5-2-0': '母亲节',
  '5-3-0': '全国助残日',
  '6-3-0': '父亲节',
  '9-3-6': '全民国防教育日',
  '10-1-1': '世界住房日',
  '11-4-4': '感恩节',
}

const LUNAR_FESTIVALS: Table = {
  '1-1': '春节',
  '1-15': '元宵节',
  '2-2': '龙头节',
  '5-5': '端午节',
  '7-7': '七夕节',
  '8-15': '中秋节',
  '9-9': '重阳节',
  '12-8': '腊八节',
}

const LUNAR_OTHER_FESTIVALS: Table = {
  '1-4': '接神日',
  '1-5': '隔开日',
  '1-7': '人日',
  '1-8': '谷日 顺星节',
  '1-9': '天日',
  '1-10': '地日',
  '1-20': '天穿节',
  '1-25': '填仓节',
  '1-30': '正月晦',
  '2-1': '中和节',
  '2-2': '社日节',
  '3-3': '上巳节',
  '5-20': '分龙节',
  '5-25': '会龙节',
  '6-6': '天贶节',
  '6-24': '观莲节',
  '6-25': '五谷母节',
  '7-15': '中元节',
  '7-22': '财神节',
  '7-29': '地藏节',
  '8-1': '天灸日',
  '10-1': '寒衣节',
  '10-10': '十成节',
  '10-15': '下元节',
  '12-7': '驱傩日',
  '12-16': '尾牙',
  '12-24': '祭灶日',
}

const names = (...found: (string | undefined)[]): string[] =>
  found.filter(name => name !== undefined).flatMap(name => name.split(' '))

export function solarFestivals(solar: Solar): string[] {
  const { year, month, day } = solar
  const weekday = solar.getWeek()
  const isLastWeek = day + 7 > daysOfMonth(year, month)
  return names(
    SOLAR_FESTIVALS[`${month}-${day}`],
    SOLAR_WEEK_FESTIVALS[`${month}-${Math.ceil(day / 7)}-${weekday}`],
    isLastWeek ? SOLAR_WEEK_FESTIVALS[`${month}-0-${weekday}`] : undefined,
  )
}

/** International and national days of commemoration; they come with the almanac. */
export const solarOtherFestivals = ({ month, day }: Solar): string[] =>
  names(almanac().COMMEMORATION_DAYS[`${month}-${day}`])

/** A leap month has no festivals of its own, but the year can end with one. */
export function lunarFestivals(lunar: Lunar): string[] {
  const found = names(LUNAR_FESTIVALS[`${lunar.month}-${lunar.day}`])
  const canEndYear = Math.abs(lunar.month) === 12 && lunar.day > 28
  if (canEndYear && lunar.next().year !== lunar.year) found.push('除夕')
  return found
}

export function lunarOtherFestivals(lunar: Lunar): string[] {
  const found = names(LUNAR_OTHER_FESTIVALS[`${lunar.month}-${lunar.day}`])
  const today = dayStamp(lunar.clock)
  const term = (key: string): number => dayStamp(lunar.jieQiTable.get(key)!)
  // The fifth 戊 day from the term on; the term's own day counts.
  const fifthWu = (from: number): number => from + modulo(4 - dayPair(from), 10) + 40
  if (today === term('清明') - 1) found.push('寒食节')
  if (today === fifthWu(term('立春'))) found.push('春社')
  if (today === fifthWu(term('立秋'))) found.push('秋社')
  return found
}
