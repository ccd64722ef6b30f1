/** The Liu Ren spirits (神煞): where they stand, how they are read, and in which topics they count. */
import { type Branch, branchAt, type Pillar, pairAt } from '../../calendar'
import { bySeason } from '../shared'
import { DAY_BRANCH, DAY_STEM, MARKS, MONTH, SEASON, TOPICS, YEAR_BRANCH, YEAR_STEM } from './spirit-data'

/**
 * For each spirit its places, read at the index of a stem (0 to 9) or branch (0 to 11), then its reading. A place is
 * one branch or more; 岁德 and 岁德合 stand on stems.
 */
export type SpiritTable = ReadonlyMap<string, readonly string[]>
/** The names of the spirits under each branch or stem. */
export type SpiritMap = Map<string, string[]>

export class ShenSha {
  static readonly suixingGanSha = table(YEAR_STEM)
  static readonly suixingZhiSha = table(YEAR_BRANCH)
  static readonly jixingZhiSha = table(SEASON, places => Object.values(bySeason(places)))
  static readonly yuexingZhiSha = table(MONTH)
  static readonly rixingGanSha = table(DAY_STEM)
  static readonly rixingZhiSha = table(DAY_BRANCH)

  /** The branch of 丁 in each decade, by the decade's first pair. */
  static readonly dingshen: ReadonlyMap<Pillar, Branch> = new Map(
    [0, 10, 20, 30, 40, 50].map(head => [pairAt(head), branchAt(head + 3)]),
  )

  /** The spirits of each topic. Boards sort these lists, so every reader gets its own. */
  static get fenlei(): Map<string, string[]> {
    return new Map(Object.entries(TOPICS).map(([topic, names]) => [topic, names.split(' ')]))
  }

  /** 2 good, 1 mildly good, −1 mildly bad, −2 bad. */
  static readonly shenShaJiXiong: ReadonlyMap<string, number> = marks()

  /** Adds the spirits of one column of a table to `result`, each under every character of its place. */
  static getShenSha(spirits: SpiritTable, result: SpiritMap, index: number): SpiritMap {
    for (const [name, row] of spirits)
      for (const place of row[index]) {
        const names = result.get(place)
        if (names) names.push(name)
        else result.set(place, [name])
      }
    return result
  }

  /** All spirits of a chart, from its pillar numbers: stem and branch of year, month and day. */
  static ofPillars([yearStem, yearBranch, , monthBranch, dayStem, dayBranch]: readonly number[]): SpiritMap {
    const result: SpiritMap = new Map()
    ShenSha.getShenSha(ShenSha.suixingGanSha, result, yearStem)
    ShenSha.getShenSha(ShenSha.suixingZhiSha, result, yearBranch)
    ShenSha.getShenSha(ShenSha.jixingZhiSha, result, monthBranch)
    ShenSha.getShenSha(ShenSha.yuexingZhiSha, result, monthBranch)
    ShenSha.getShenSha(ShenSha.rixingGanSha, result, dayStem)
    return ShenSha.getShenSha(ShenSha.rixingZhiSha, result, dayBranch)
  }

  /** How a spirit is read; empty when no table knows it. Of two of one name the spirit of the year comes first. */
  static readingOf(name: string): string {
    const known = [
      ShenSha.suixingZhiSha,
      ShenSha.jixingZhiSha,
      ShenSha.yuexingZhiSha,
      ShenSha.rixingZhiSha,
      ShenSha.suixingGanSha,
      ShenSha.rixingGanSha,
    ].find(spirits => spirits.has(name))
    return known?.get(name)?.at(-1) ?? ''
  }
}

/** Places are single characters, or texts between commas. */
function table(
  rows: string,
  spread = (places: string) => places.split(places.includes(',') ? ',' : ''),
): SpiritTable {
  return new Map(
    rows
      .trim()
      .split('\n')
      .map(row => {
        const [name, places, ...reading] = row.split(' ')
        return [name, [...spread(places), reading.join(' ')]]
      }),
  )
}

function marks(): ReadonlyMap<string, number> {
  const names = [...TOPICS.常用.split(' '), '闭口']
  return new Map(
    names.map(name => [name, MARKS.find(([, marked]) => marked.split(' ').includes(name))?.[0] ?? -2]),
  )
}
