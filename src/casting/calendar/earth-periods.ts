/** 土王用事: the eighteen days before each season opens, in which earth rules. */
import { compareMoments, Solar } from '../../calendar'

export interface WuWangDate {
  readonly name: string
  /** Both to the minute. */
  readonly dateStart: Solar
  readonly dateEnd: Solar
}

const SEASONS = ['立春', '立夏', '立秋', '立冬']
/** In days: a twentieth of the year. */
const LENGTH = 18.26234400434075

const toMinute = ({ year, month, day, hour, minute }: Solar): Solar =>
  Solar.fromYmdHms(year, month, day, hour, minute, 0)

/** The four periods that end in the year. */
export function getWuWangDateList(year: number): WuWangDate[] {
  const terms = Solar.fromYmd(year, 1, 1).getLunar().jieQiTable
  return SEASONS.map(season => {
    const end = terms.get(season)!
    return {
      name: '土王用事',
      dateStart: toMinute(Solar.fromJulianDay(end.getJulianDay() - LENGTH)),
      dateEnd: toMinute(end),
    }
  })
}

/** The period that a part of the civil day lies in. */
export function findWuWangDate(
  periods: readonly WuWangDate[],
  { year, month, day }: Solar,
): WuWangDate | undefined {
  const midnight = Solar.fromYmd(year, month, day)
  const nextMidnight = midnight.nextDay(1)
  return periods.find(
    ({ dateStart, dateEnd }) =>
      compareMoments(nextMidnight, dateStart) > 0 && compareMoments(midnight, dateEnd) < 0,
  )
}
