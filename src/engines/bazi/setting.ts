/** What a four-pillars chart is built from, and the moment and pillars that follow from it. */
import { type CivilTime, type Lunar, lunarAt, type Solar } from '../../calendar'
import { device } from '../../platform'
import { type FourPillars, fourPillars, type Sect } from '../shared'

export class BaZiSetting {
  /** The title of the chart; it has no part in the computation. */
  name: string | undefined
  /** 0 is female, anything else male. */
  sex = 1
  birthDateTime: CivilTime
  /** The clock time of a birth that is given in true solar time: it decides year, month and luck. */
  clockTime: CivilTime | undefined
  /** 1: the hour from 23:00 belongs to its own day; anything else: to the next day. */
  dayGanZhiSet = 1

  constructor(birthDateTime: CivilTime = device().clock.civil(), clockTime?: CivilTime) {
    this.birthDateTime = birthDateTime
    this.clockTime = clockTime
  }

  static fromDateType(moment: CivilTime, clockTime?: CivilTime): BaZiSetting {
    return new BaZiSetting(moment, clockTime)
  }

  /** Back to the defaults and the present moment. */
  initialize(): void {
    Object.assign(this, new BaZiSetting())
  }
}

/** The calendar's number for the day rule, which counts the other way round than the setting does. */
export const sectOf = (setting: BaZiSetting): Sect => (setting.dayGanZhiSet === 1 ? 2 : 1)

export const BaZiUtil = {
  isDateType({ birthDateTime, clockTime }: BaZiSetting): { solar: Solar; lunar: Lunar } {
    const lunar = lunarAt(clockTime ?? birthDateTime, birthDateTime)
    return { solar: lunar.solar, lunar }
  },

  isGanZhi: (setting: BaZiSetting, lunar: Lunar): FourPillars => fourPillars(lunar, sectOf(setting)),
}
