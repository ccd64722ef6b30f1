/** The spirits of a chart: where each stands, and in which order they are read. */
import { BRANCHES, type Branch, branchAt, branchIndex, stemIndex } from '../../calendar'
import { ShenSha } from '../../engines/liuren'
import { type Line, sign } from '../frame'
import type { LiurenChart } from './chart'

export const spiritCategories = (): string[] => [...ShenSha.fenlei.keys()]

/** 2 good to −2 bad; 0 where the books give no mark. */
export const ratingOf = (spirit: string): number => ShenSha.shenShaJiXiong.get(spirit) ?? 0

/** The best first, equal ones in the order in which they came. */
const byRating = (spirits: Iterable<string>): string[] =>
  [...new Set(spirits)].sort((a, b) => ratingOf(b) - ratingOf(a))

export const spiritsOfCategory = (category: string): string[] => byRating(ShenSha.fenlei.get(category) ?? [])

/** All spirits at a branch, each once. */
export const spiritsAt = ({ spirits }: LiurenChart, branch: Branch): string[] =>
  byRating(spirits.get(branch) ?? [])

/** The one place that a board shows of each spirit: of several the last. */
export function placesOfSpirits({ spirits }: LiurenChart): Map<string, string> {
  const places = new Map<string, string>()
  for (const [place, names] of spirits) for (const name of names) places.set(name, place)
  return places
}

const MAIN_SPIRITS = '日德 日禄 生气 桃花 天喜 天医 成神 丧门 吊客 病符 月破 破碎 死气 血忌 游都'.split(' ')

/** The common spirits in a line of their own: 日德-寅. */
export function mainSpirits(chart: LiurenChart, isColored: boolean): Line[] {
  const places = placesOfSpirits(chart)
  return MAIN_SPIRITS.filter(name => places.has(name)).map(name => {
    const place = places.get(name)!
    return [{ text: `${name}-`, color: 'label' }, isColored ? sign(place) : { text: place }]
  })
}

export interface BranchSpirits {
  readonly branch: Branch
  /** Those of the chosen category come first. */
  readonly chosen: readonly string[]
  readonly others: readonly string[]
}

/** 返魂 by the season of the month, from spring on. */
const RETURNING_SOULS = ['亥子', '寅卯', '巳午', '申酉']

/** Every branch with all its spirits, and with two that no table has: 闭口, the decade's last branch, and 返魂. */
export function allSpirits(chart: LiurenChart, category: string): BranchSpirits[] {
  const { siZhu, spirits } = chart
  const closedMouth = branchAt(branchIndex(siZhu[5]) - stemIndex(siZhu[4]) + 9)
  const season = Math.floor(((branchIndex(siZhu[3]) + 10) % 12) / 3)
  const ofCategory = spiritsOfCategory(category)
  return BRANCHES.map(branch => {
    const names = new Set(spirits.get(branch))
    if (branch === closedMouth) names.add('闭口')
    if (RETURNING_SOULS[season].includes(branch)) names.add('返魂')
    return {
      branch,
      chosen: ofCategory.filter(name => names.has(name)),
      others: [...names].filter(name => !ofCategory.includes(name)),
    }
  })
}
