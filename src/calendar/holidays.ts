/** China's statutory holidays and the working days that make up for them. They come with the almanac. */
import { almanac } from './almanac'

export class Holiday {
  readonly day: string
  readonly target: string

  /** Days are read as YYYYMMDD or YYYY-MM-DD. */
  constructor(
    day: string,
    readonly name: string,
    /** A working day that makes up for the holiday. */
    readonly work: boolean,
    /** The main day of the holiday. */
    target: string,
  ) {
    this.day = withHyphens(day)
    this.target = withHyphens(target)
  }

  getDay(): string {
    return this.day
  }
  getName(): string {
    return this.name
  }
  isWork(): boolean {
    return this.work
  }
  toString(): string {
    return `${this.day} ${this.name}${this.work ? '调休' : ''} ${this.target}`
  }
}

const withHyphens = (day: string): string =>
  day.includes('-') ? day : `${day.slice(0, 4)}-${day.slice(4, 6)}-${day.slice(6)}`

/** Day, place of the name, 0 for a working day or 1 for a day off, main day. */
const RECORD_SIZE = 18

let holidays: Map<string, Holiday> | undefined

export const HolidayUtil = {
  namesInUse: '元旦节 春节 清明节 劳动节 端午节 中秋节 国庆节 国庆中秋 抗战胜利日'.split(
    ' ',
  ) as readonly string[],
  get dataInUse(): string {
    return almanac().HOLIDAY_RECORDS
  },

  /** The record of a day, given as YYYYMMDD or YYYY-MM-DD. */
  getHoliday(day: string): Holiday | undefined {
    holidays ??= new Map(HolidayUtil.findHolidaysForward('').map(holiday => [holiday.day, holiday]))
    return holidays.get(withHyphens(day))
  },

  /** The records of a day, a month or a year; an empty key means all of them. */
  findHolidaysForward(key: string): Holiday[] {
    const found: Holiday[] = []
    let rest = HolidayUtil.findForward(key)
    while (rest?.startsWith(key)) {
      found.push(HolidayUtil.buildHolidayForward(rest))
      rest = rest.slice(RECORD_SIZE) || undefined
    }
    return found
  },

  /** The data from the first record that starts with the key; nothing when the key occurs nowhere. */
  findForward(key: string): string | undefined {
    const data = HolidayUtil.dataInUse
    let position = data.indexOf(key)
    if (position < 0) return undefined
    position = Math.ceil(position / RECORD_SIZE) * RECORD_SIZE
    while (position < data.length && !data.startsWith(key, position)) position += RECORD_SIZE
    return data.slice(position)
  },

  buildHolidayForward: (records: string): Holiday =>
    new Holiday(
      records.slice(0, 8),
      HolidayUtil.namesInUse[Number(records[8])],
      records[9] === '0',
      records.slice(10, RECORD_SIZE),
    ),
}
