/** The fourteen main stars, and how bright a star shines in a branch. */
import { type Branch, branchAt, branchIndex, type Table } from '../../calendar'
import type { StarMap } from './branches'

/**
 * 紫微 by bureau and lunar day: the smallest number that makes the day divisible by the bureau is added; the quotient
 * counts forward from 寅, and the added number goes back from there when odd, on when even.
 */
export function GetZiWeiGong(bureau: number, lunarDay: number): Branch | null {
  if (bureau < 2 || bureau > 6 || lunarDay < 1 || lunarDay > 30) return null
  const added = (bureau - (lunarDay % bureau)) % bureau
  const quotient = (lunarDay + added) / bureau
  return branchAt(1 + quotient + (added % 2 === 0 ? added : -added))
}

/**
 * Each star stands at `start` + `direction` × the branch of 紫微: one group goes round with 紫微, the group of 天府
 * against it.
 */
const MAIN_STARS: readonly (readonly [star: string, start: number, direction: 1 | -1])[] = [
  ['天机星', -1, 1],
  ['太阳星', -3, 1],
  ['武曲星', -4, 1],
  ['天同星', -5, 1],
  ['廉贞星', -8, 1],
  ['天府星', 4, -1],
  ['太阴星', 5, -1],
  ['贪狼星', 6, -1],
  ['巨门星', 7, -1],
  ['天相星', 8, -1],
  ['天梁星', 9, -1],
  ['七杀星', 10, -1],
  ['破军星', 2, -1],
  ['紫微星', 0, 1],
]

export function GetStar14Map(ziWei: Branch): StarMap {
  const index = branchIndex(ziWei)
  return new Map(MAIN_STARS.map(([star, start, direction]) => [star, branchAt(start + direction * index)]))
}

/** Grades of brightness by the branches 子 to 亥; a blank is no grade. Other stars have none. */
const miaoWangMap: Table = {
  紫微: '庙庙庙旺旺旺庙庙旺旺旺旺',
  天机: '庙旺庙旺庙利陷陷不不平旺',
  天同: '庙庙得得不陷陷陷得旺得庙',
  天府: '庙庙庙旺庙旺旺庙旺旺旺庙',
  太阴: '庙庙利陷不陷陷陷得旺旺庙',
  巨门: '庙庙旺得不不陷陷旺庙旺庙',
  破军: '庙庙旺旺旺得庙旺旺旺旺庙',
  文曲: '庙庙庙旺庙庙陷旺平旺陷旺',
  地空: '庙庙利利平不陷陷旺庙庙庙',
  右弼: '庙庙庙庙庙 不不陷陷陷庙',
  武曲: '旺庙得利庙得旺得庙庙庙得',
  贪狼: '旺庙庙庙旺陷陷利不不旺旺',
  天相: '旺旺庙庙得陷陷陷陷陷利旺',
  天梁: '旺旺庙旺庙陷庙旺陷旺庙陷',
  七杀: '旺旺庙旺得旺旺庙庙旺庙庙',
  铃星: '利得得利利利平平庙庙庙平',
  擎羊: '利得得利利利平平庙庙庙平',
  文昌: '利得得利利利平平庙庙庙平',
  太阳: '陷陷平庙庙庙庙庙旺利不陷',
  廉贞: '陷不旺庙庙庙庙庙平不平陷',
  火星: '陷陷庙旺旺旺庙旺陷平不陷',
}

/** The grade of a star in a branch, empty when it has none. The first two characters of the name decide. */
export const brightness = (star: string, branch: Branch): string =>
  miaoWangMap[star.slice(0, 2)]?.[branchIndex(branch)].trim() ?? ''
