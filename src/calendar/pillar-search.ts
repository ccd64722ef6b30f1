/** The moments that bear four given pillars. */
import { device } from '../platform'
import { dayStamp } from './civil'
import { LunarYear } from './lunar-year'
import { Solar } from './solar'
import { LI_CHUN, TERM_KEYS } from './terms'
import { branchIndex, dayPair, modulo, monthStem, type Pillar, pairIndex, stemIndex } from './vocabulary'

const FIRST_YEAR = 1700

/**
 * Every moment from 1700 on, in years up to the present one, in ascending order; one for each two-hour period. Sect 1
 * counts the hour from 23:00 to the next day.
 */
export function findMoments(pillars: readonly [Pillar, Pillar, Pillar, Pillar], sect: number): Solar[] {
  const [year, month, day, time] = pillars
  const hourBranch = branchIndex(time[1])
  const monthBranch = branchIndex(month[1])
  if (pairIndex(year) < 0 || pairIndex(day) < 0 || hourBranch < 0 || monthBranch < 0) return []
  if (monthStem(stemIndex(year[0]), monthBranch) !== stemIndex(month[0])) return []

  const bearsPillars = (moment: Solar): boolean => {
    const lunar = moment.getLunar()
    return (
      lunar.getYearInGanZhiExact() === year &&
      lunar.getMonthInGanZhiExact() === month &&
      (sect === 1 ? lunar.getDayInGanZhiExact() : lunar.getDayInGanZhiExact2()) === day &&
      lunar.getTimeInGanZhi() === time
    )
  }

  const openingTerm = TERM_KEYS[LI_CHUN + 2 * modulo(monthBranch - 2, 12)]
  const found: Solar[] = []
  const lastYear = device().clock.civil().year
  // The 丑 month of a year begins in the January after it.
  let candidate = FIRST_YEAR - 1
  candidate += modulo(pairIndex(year) + 4 - candidate, 60)
  for (; candidate <= lastYear; candidate += 60) {
    const term = LunarYear.fromYear(candidate).terms.moments.get(openingTerm)!
    if (term.year < FIRST_YEAR) continue
    const date = term.nextDay(modulo(pairIndex(day) - dayPair(dayStamp(term)), 60))
    const isTermDay = date.toYmd() === term.toYmd()
    const at = (hour: number): Solar =>
      isTermDay && hour === term.hour
        ? date
        : Solar.fromYmdHms(date.year, date.month, date.day, 0, 0, 0).nextHour(hour)
    // A jie term can part a two-hour period: then only one of its two hours lies in the month.
    const hours = hourBranch > 0 ? [hourBranch * 2, hourBranch * 2 - 1] : sect === 1 ? [0, -1] : [0, 23]
    const moment = hours.map(at).find(bearsPillars)
    if (moment) found.push(moment)
  }
  return found
}
