/**
 * Short ways to write the rules of spirits. A table tells for each stem or branch where its spirit stands: one or
 * more stems, branches or pillars written together. A row is a text of single characters, or of words between blanks.
 */
import { BRANCHES, branchAt, ELEMENTS, STEMS, type Table } from '../../calendar'

type Row = string | readonly string[]
const entries = (row: Row): readonly string[] =>
  typeof row !== 'string' ? row : row.includes(' ') ? row.split(' ') : [...row]

const keyedBy = (keys: readonly string[], row: Row): Table => {
  const values = entries(row)
  return Object.fromEntries(keys.map((key, index) => [key, values[index]]))
}

/** From 甲 to 癸. */
export const byStem = (row: Row): Table => keyedBy(STEMS, row)
/** From 子 to 亥. */
export const byBranch = (row: Row): Table => keyedBy(BRANCHES, row)
/** One value for each triad: 申子辰, 寅午戌, 巳酉丑, 亥卯未. */
export function byTriad(row: Row): Table {
  const [water, fire, metal, wood] = entries(row)
  return byBranch(BRANCHES.map((_, index) => [water, metal, fire, wood][index % 4]))
}
/** One value for each season's branches: 寅卯辰, 巳午未, 申酉戌, 亥子丑. */
export function bySeason(row: Row): Table {
  const seasons = entries(row)
  return byBranch(BRANCHES.map((_, index) => seasons[Math.floor(((index + 10) % 12) / 3)]))
}
/** The branch so many places after each branch. */
export const byDistance = (places: number): Table =>
  byBranch(BRANCHES.map((_, index) => branchAt(index + places)))
/** 木, 火, 土, 金, 水. */
export const byElement = (row: Row): Table => keyedBy(ELEMENTS, row)
