/** The two years that a chart asks of a person: the natal one (本命) and the one reached by now (行年). */
import { type CivilTime, isRealMoment } from './civil'
import { Solar } from './solar'
import { type Branch, type Pillar, pairAt } from './vocabulary'

/** A birth as a person's record holds it: some parts may be missing. */
export interface Birth {
  readonly year: number | null
  readonly month: number | null
  readonly day: number | null
  readonly hour: number | null
  /** 1 = male, anything else female. */
  readonly gender: number
}

export interface LifeYears {
  /** The pillar of the birth year, which changes at 立春. */
  readonly natal: Pillar
  /**
   * Lunar years count, the first one as 1. Men walk from 丙寅 forward, women from 壬申 backward; whoever is born more
   * than a year after the chart has a branch alone.
   */
  readonly moving: Pillar | Branch
}

/** For a chart of that moment. Nothing when the birth is incomplete, or no clock ever showed it. */
export function lifeYears(birth: Birth, chartMoment: CivilTime): LifeYears | undefined {
  const { year, month, day, hour, gender } = birth
  if (year === null || month === null || day === null || hour === null) return undefined
  const moment = { year, month, day, hour, minute: 0, second: 0 }
  if (!isRealMoment(moment)) return undefined
  const born = Solar.fromDate(moment).getLunar()
  const age = Solar.fromDate(chartMoment).getLunar().getYear() - born.getYear() + 1
  const pair = pairAt(gender === 1 ? age + 1 : 9 - age)
  return { natal: born.getYearInGanZhiExact(), moving: age < 0 ? pair[1] : pair }
}
