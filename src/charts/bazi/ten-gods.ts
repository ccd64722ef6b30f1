/** The names that the two schools give to the ten gods of stems and branches. */
import { branchIndex, HIDDEN_STEMS, type Pillar, type Stem, type Table, tenGod } from '../../calendar'
import { BaziUtil } from '../../engines/bazi'

/** 0 is the traditional school (传统八字), 1 that of 莫岑迥. */
export type BaziSchool = 0 | 1

const RENAMED: readonly Table[] = [{ 偏印: '枭神' }, { 偏印: '枭神', 正财: '偏财', 偏财: '正财' }]

/**
 * The gods of the branches 子 to 亥 for each day stem, as the school of 莫岑迥 gives them. They are not those of the
 * main hidden stems: 丙 and 丁 read as each other's.
 */
const BRANCH_GODS: Table = {
  甲: '正印 偏财 比肩 劫财 正财 食神 伤官 偏财 七杀 正官 正财 枭神',
  乙: '枭神 正财 劫财 比肩 偏财 伤官 食神 正财 正官 七杀 偏财 正印',
  丙: '七杀 食神 正印 枭神 伤官 劫财 比肩 食神 正财 偏财 伤官 正官',
  丁: '正官 伤官 枭神 正印 食神 比肩 劫财 伤官 偏财 正财 食神 七杀',
  戊: '正财 劫财 七杀 正官 比肩 枭神 正印 劫财 伤官 食神 比肩 偏财',
  己: '偏财 比肩 正官 七杀 劫财 正印 枭神 比肩 食神 伤官 劫财 正财',
  庚: '伤官 枭神 正财 偏财 正印 正官 七杀 枭神 比肩 劫财 正印 食神',
  辛: '食神 正印 偏财 正财 枭神 七杀 正官 正印 劫财 比肩 枭神 伤官',
  壬: '比肩 正官 伤官 食神 七杀 偏财 正财 正官 正印 枭神 七杀 劫财',
  癸: '劫财 七杀 食神 伤官 正官 正财 偏财 七杀 枭神 正印 正官 比肩',
}

export const BZZhuanHuan = {
  /** The school's name for a ten god. */
  getGanShiShen: (name: string, school: BaziSchool): string => RENAMED[school][name] ?? name,

  /** The ten god of a branch for a day stem; empty when the text is no branch. */
  getZhiShen(branch: string, dayStem: Stem): string {
    return BRANCH_GODS[dayStem].split(' ')[branchIndex(branch)] ?? ''
  },
}

/** The ten god of a stem, in the school's words. */
export const stemGod = (dayStem: Stem, stem: Stem, school: BaziSchool): string =>
  BZZhuanHuan.getGanShiShen(tenGod(dayStem, stem), school)

/** The gods of a pillar's stem and branch in one character each. */
export function shortGods(dayStem: Stem, [stem, branch]: Pillar, school: BaziSchool): [string, string] {
  const ofBranch =
    school === 1 ? BZZhuanHuan.getZhiShen(branch, dayStem) : tenGod(dayStem, HIDDEN_STEMS[branch][0])
  return [BaziUtil.getShiShenSimple(stemGod(dayStem, stem, school)), BaziUtil.getShiShenSimple(ofBranch)]
}
