/** How the Zi Wei rules find stems and branches in a text, and count round the twelve branches. */
import { BRANCHES, type Branch, branchIndex, modulo, STEMS, type Stem } from '../../calendar'

export type Gender = '男' | '女'

/** Stars with the branch of the palace where each stands, in the order in which they are placed. */
export type StarMap = Map<string, Branch>

/** Stars with their branches, one for each column of the rule: 子 to 亥, 甲 to 癸 or the months. */
export type StarTable = readonly (readonly [star: string, branches: string])[]

/** The stars of one column; none when the column is missing. */
export const starsOfColumn = (table: StarTable, column: number): StarMap =>
  new Map(column < 0 ? [] : table.map(([star, branches]) => [star, branches[column]]))

/** The first branch, from 子 on, that the text contains. */
const GetZhiS = (text: string): Branch | null => BRANCHES.find(branch => text.includes(branch)) ?? null
/** The first stem, from 甲 on, that the text contains. */
export const GetGanS = (text: string): Stem | null => STEMS.find(stem => text.includes(stem)) ?? null

/** The indexes of a pillar's branch and stem, −1 when it has none. */
export const branchOf = (pillar: string): number => branchIndex(GetZhiS(pillar) ?? '')
export const stemOf = (pillar: string): number => STEMS.indexOf(GetGanS(pillar) ?? '')

/** The list turned so that it starts at `start`; the list itself when it lacks that item. */
function sortArr<T>(start: T, list: readonly T[]): readonly T[] {
  const at = list.indexOf(start)
  return at < 0 ? list : [...list.slice(at), ...list.slice(0, at)]
}

/** The list from `start` backward, round to the item after it. */
function rSortArr<T>(start: T, list: readonly T[]): readonly T[] {
  const at = list.indexOf(start)
  return list.map((_, i) => list[modulo(at - i, list.length)])
}

/** The twelve branches from one of them on, forward or backward. */
export const branchesFrom = (start: Branch, forward: boolean): readonly Branch[] =>
  forward ? sortArr(start, BRANCHES) : rSortArr(start, BRANCHES)

/** Hands out names or ages to the branches, one to each. */
export const assign = <T>(branches: readonly Branch[], values: readonly T[]): Map<Branch, T> =>
  new Map(branches.map((branch, i) => [branch, values[i]]))
