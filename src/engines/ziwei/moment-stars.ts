/** The stars that month, day and hour of birth place, some together with the year and the palaces. */
import { type Branch, branchAt, branchIndex, type Pillar, triad } from '../../calendar'
import { branchOf, type StarMap, type StarTable, starsOfColumn } from './branches'
import { Tuple2 } from './tuple'

/** By the months 1 to 12. */
const MONTH_STARS: StarTable = [
  ['左辅', '辰巳午未申酉戌亥子丑寅卯'],
  ['右弼', '戌酉申未午巳辰卯寅丑子亥'],
  ['阴煞', '寅子戌申午辰寅子戌申午辰'],
  ['天刑', '酉戌亥子丑寅卯辰巳午未申'],
  ['天姚', '丑寅卯辰巳午未申酉戌亥子'],
  ['天月', '戌巳辰寅未卯亥未寅午戌寅'],
  ['天巫', '巳申寅亥巳申寅亥巳申寅亥'],
  ['解神', '申申戌戌子子寅寅辰辰午午'],
]

/** By the hours 子 to 亥. */
const HOUR_STARS: StarTable = [
  ['文昌', '戌酉申未午巳辰卯寅丑子亥'],
  ['文曲', '辰巳午未申酉戌亥子丑寅卯'],
  ['地空', '亥戌酉申未午巳辰卯寅丑子'],
  ['地劫', '亥子丑寅卯辰巳午未申酉戌'],
  ['台辅', '午未申酉戌亥子丑寅卯辰巳'],
  ['封诰', '寅卯辰巳午未申酉戌亥子丑'],
]

/** Where 火星 and 铃星 stand in the hour of 子, by the branch of the year. */
const FIRE_STARS: StarTable = [
  ['火星', triad('寅丑卯酉')],
  ['铃星', triad('戌卯戌戌')],
]

/** The month is a number from 1 to 12, without the sign of a leap month. */
export const GetMonthStarMap = (month: number): StarMap => starsOfColumn(MONTH_STARS, month - 1)
export const findHourZhiStar = (hourPillar: Pillar): StarMap =>
  starsOfColumn(HOUR_STARS, branchOf(hourPillar))

/** The branches of 左辅 and 右弼. */
export function findFuBiZhi(month: number): Tuple2<Branch, Branch> {
  const stars = GetMonthStarMap(month)
  return new Tuple2(stars.get('左辅')!, stars.get('右弼')!)
}

/** The branches of 文昌 and 文曲. */
export function findChangQuZhi(hourPillar: Pillar): [wenChang: Branch, wenQu: Branch] {
  const stars = findHourZhiStar(hourPillar)
  return [stars.get('文昌')!, stars.get('文曲')!]
}

/** The eight stars for which one of year, month, day and hour is not enough. */
export function GetOtherMap(
  yearPillar: Pillar,
  hourPillar: Pillar,
  month: number,
  day: number,
  lifeBranch: Branch,
  bodyBranch: Branch,
): StarMap {
  const year = branchOf(yearPillar)
  const { item1: zuoFu, item2: youBi } = findFuBiZhi(month)
  const [wenChang, wenQu] = findChangQuZhi(hourPillar)
  const stepsFrom = (branch: Branch, steps: number): Branch => branchAt(branchIndex(branch) + steps)
  return new Map([
    ...[...starsOfColumn(FIRE_STARS, year)].map(
      ([star, start]) => [star, stepsFrom(start, branchOf(hourPillar))] as const,
    ),
    ['三台', stepsFrom(zuoFu, day - 1)],
    ['八座', stepsFrom(youBi, 1 - day)],
    ['恩光', stepsFrom(wenChang, day - 2)],
    ['天贵', stepsFrom(wenQu, day - 2)],
    ['天才', stepsFrom(lifeBranch, year)],
    ['天寿', stepsFrom(bodyBranch, year)],
  ])
}
