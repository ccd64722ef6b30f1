/** What a Liu Yao chart is cast from, and the three ways to cast its six lines. */
import { branchIndex, type CivilTime, type Lunar, lunarAt, Solar, type Table } from '../../calendar'
import { CommonUtil, type FourPillars, fourPillars } from '../shared'
import { TRIGRAMS, YANG, YIN } from './hexagrams'

/** Line image, moving mark (empty for a still line) and name. */
export type CastLine = readonly [image: string, mark: string, name: string]

const YOUNG_YANG: CastLine = [YANG, '', '少阳']
const YOUNG_YIN: CastLine = [YIN, '', '少阴']
const OLD_YANG: CastLine = [YANG, '○', '老阳']
const OLD_YIN: CastLine = [YIN, '×', '老阴']

export const CASTING_TABLES = {
  /** The lines that are set by hand, by their value. */
  manualRandomYao: [YOUNG_YANG, YOUNG_YIN, OLD_YANG, OLD_YIN] as readonly CastLine[],

  /** The ways in which three coins fall; "1" shows the reverse. The digits 1 to 8 of a cast number stand for them. */
  autoRandomYaoKey: [
    '1,1,1',
    '0,0,0',
    '0,0,1',
    '0,1,0',
    '1,0,0',
    '0,1,1',
    '1,0,1',
    '1,1,0',
  ] as readonly string[],

  autoRandomYao: {
    '1,1,1': OLD_YANG,
    '0,0,0': OLD_YIN,
    '0,0,1': YOUNG_YANG,
    '0,1,0': YOUNG_YANG,
    '1,0,0': YOUNG_YANG,
    '0,1,1': YOUNG_YIN,
    '1,0,1': YOUNG_YIN,
    '1,1,0': YOUNG_YIN,
  } as Table<CastLine>,
}

export class LiuYaoSetting {
  date: CivilTime
  /** The clock time of a moment that is given in true solar time: it decides the year and the month. */
  clockTime: CivilTime | undefined
  /** 0 by date, 1 by number, 2 by hand. */
  _qiGuaMode = 0
  /** The number of mode 1: six digits from 1 to 8, the lowest line first. */
  baoShu = 0
  /** The lines of mode 2 from the top to the lowest: 0 少阳, 1 少阴, 2 老阳, 3 老阴. */
  liuYao = 0
  wuYao = 0
  siYao = 0
  sanYao = 0
  erYao = 0
  yiYao = 0
  /** 1: the hour from 23:00 belongs to the next day; anything else: to its own. */
  _dayGanZhiSet = 1
  /** Dates are always Gregorian, and years and months always change at their solar term: these select nothing. */
  _dateType = 0
  _yearGanZhiSet = 1
  _monthGanZhiSet = 1

  constructor(date: CivilTime) {
    this.date = date
  }

  static withDateTimeAndType(
    year: number,
    month: number,
    day: number,
    hour: number,
    minute: number,
  ): LiuYaoSetting {
    return new LiuYaoSetting({ year, month, day, hour, minute, second: 0 })
  }
}

export const LiuYaoUtil = {
  /** Fails with the calendar's text when the date never was: a note that lost its moment holds −1 in every place. */
  isDateType({ date, clockTime }: LiuYaoSetting): { solar: Solar; lunar: Lunar } {
    const solar = Solar.fromYmdHms(date.year, date.month, date.day, date.hour, date.minute, date.second)
    return { solar, lunar: lunarAt(clockTime ?? solar, solar) }
  },

  isGanZhi: (setting: LiuYaoSetting, lunar: Lunar): FourPillars =>
    fourPillars(lunar, setting._dayGanZhiSet === 1 ? 1 : 2),

  /** The images, marks and names of the lines that were thrown or set by hand; nothing when cast by date. */
  isQiGuaMode(setting: LiuYaoSetting): string[][] {
    if (setting._qiGuaMode === 1) return columns(linesOfNumber(setting.baoShu))
    if (setting._qiGuaMode === 2) return columns(linesByHand(setting))
    return []
  },
}

const columns = (lines: readonly CastLine[]): string[][] =>
  [0, 1, 2].map(column => lines.map(line => line[column]))

function linesOfNumber(number: number): CastLine[] {
  const digits = String(number)
  if (!/^[1-8]{6}$/.test(digits)) throw new Error(`A cast number has six digits from 1 to 8, not "${digits}"`)
  const { autoRandomYao, autoRandomYaoKey } = CASTING_TABLES
  return [...digits].map(digit => autoRandomYao[autoRandomYaoKey[Number(digit) - 1]])
}

function linesByHand({ yiYao, erYao, sanYao, siYao, wuYao, liuYao }: LiuYaoSetting): CastLine[] {
  const values = CommonUtil.packageList([yiYao, erYao, sanYao, siYao, wuYao, liuYao])
  return values.map(value => CASTING_TABLES.manualRandomYao[value])
}

/**
 * Casts by the numbers of year branch, lunar month, lunar day and hour branch (梅花易数): the first three give the
 * upper trigram, all four the lower one and the one moving line. A leap month counts as the month it repeats.
 */
export function castByDate(lunar: Lunar, yearBranch: string, hourBranch: string): string[][] {
  const date = branchIndex(yearBranch) + 1 + Math.abs(lunar.month) + lunar.day
  const dateAndHour = date + branchIndex(hourBranch) + 1
  const upper = TRIGRAMS[(date + 7) % 8]
  const lower = TRIGRAMS[(dateAndHour + 7) % 8]
  const images = [...lower.lines, ...upper.lines]
  const moving = (dateAndHour + 5) % 6
  const marks = CommonUtil.addCharToList()
  marks[moving] = images[moving] === YANG ? '○' : '×'
  return [images, marks]
}
