/**
 * The one way from a chart's moment to its pillars. With a place, `clock` is the time that was entered and `sun` the
 * true solar time of the same moment; without one, the clock serves for both.
 */
import type { CivilTime } from './civil'
import { Lunar } from './lunar'
import { Solar } from './solar'
import { branchIndex, stemIndex } from './vocabulary'

export const lunarAt = (clock: CivilTime, sun: CivilTime = clock): Lunar =>
  Lunar.fromSolar(Solar.fromDate(sun), Solar.fromDate(clock))

/** Stem and branch of year, month, day and hour; a late 子 hour belongs to the next day unless it stays on its own. */
export function pillarsOfMoment(clock: CivilTime, lateHourStaysToday: boolean, sun?: CivilTime): number[] {
  const eightChar = lunarAt(clock, sun).getEightChar()
  eightChar.setSect(lateHourStaysToday ? 2 : 1)
  return [eightChar.getYear(), eightChar.getMonth(), eightChar.getDay(), eightChar.getTime()].flatMap(
    pillar => [stemIndex(pillar[0]), branchIndex(pillar[1])],
  )
}
