/** What runs through the palaces: the twelve stages of growth and the ages of the decade, minor and year limits. */
import { type Branch, GROWTH_STAGES, type Pillar, triad } from '../../calendar'
import { assign, branchesFrom, branchOf, type Gender, stemOf } from './branches'
import { GetWuXing, GetYinShouArr, goesForward } from './palaces'

/** Where 长生 stands, by the element of the bureau. */
const BIRTH_BRANCHES: Readonly<Record<string, Branch>> = { 金: '巳', 木: '亥', 火: '寅', 水: '申', 土: '申' }

/** The stages run forward for a man and backward for a woman, whatever the year. */
export function GetChangShengMap(element: string, gender: Gender): Map<Branch, string> {
  const birth = BIRTH_BRANCHES[element]
  return birth ? assign(branchesFrom(birth, gender === '男'), GROWTH_STAGES) : new Map()
}

/** 大限: first and last age of the ten years in each palace. 命宫 begins at the number of its bureau. */
export function GetDaXianMap(
  yearPillar: Pillar,
  gender: Gender,
  lifeBranch: Branch,
): Map<Branch, [number, number]> {
  const first = Number(GetWuXing(lifeBranch, GetYinShouArr(yearPillar)).item1)
  const decades = Array.from({ length: 12 }, (_, i): [number, number] => [first + 10 * i, first + 10 * i + 9])
  return assign(branchesFrom(lifeBranch, goesForward(gender, stemOf(yearPillar))), decades)
}

/** The five ages, twelve years apart, that fall on each of twelve palaces in turn. */
const ages = (): number[][] => Array.from({ length: 12 }, (_, i) => [1, 13, 25, 37, 49].map(age => age + i))

/** Where the minor limit begins, by the branch of the year. */
const MINOR_LIMIT_STARTS = triad('戌辰未丑')

/** 小限: forward for a man, backward for a woman. */
export const GetXiaoXianMap = (yearPillar: Pillar, gender: Gender): Map<Branch, number[]> =>
  assign(branchesFrom(MINOR_LIMIT_STARTS[branchOf(yearPillar)], gender === '男'), ages())

/** 流年: forward from the branch of the year. */
export const GetLiuNianMap = (yearPillar: Pillar): Map<Branch, number[]> =>
  assign(branchesFrom(yearPillar.slice(-1), true), ages())
