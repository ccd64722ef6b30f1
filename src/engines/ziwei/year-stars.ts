/** The stars and the cycles of twelve spirits that the year of birth places. */
import { type Branch, branchIndex, type Pillar, triad } from '../../calendar'
import {
  assign,
  branchesFrom,
  branchOf,
  type Gender,
  type StarMap,
  type StarTable,
  starsOfColumn,
  stemOf,
} from './branches'
import { goesForward } from './palaces'

/** By the stems 甲 to 癸. */
const YEAR_STEM_STARS: StarTable = [
  ['擎羊星', '卯辰午未午未酉戌子丑'],
  ['陀罗星', '丑寅辰巳辰巳未申戌亥'],
  ['天钺星', '未申酉酉未申未寅巳巳'],
  ['天魁星', '丑子亥亥丑子丑午卯卯'],
  ['禄存星', '寅卯巳午巳午申酉亥子'],
  ['天福星', '酉申子亥卯寅午巳午巳'],
  ['天官星', '未辰巳寅卯酉亥酉戌午'],
  ['截空亡', '申未辰卯子酉午巳寅丑'],
  ['副截空', '酉午巳寅丑申未辰卯子'],
  ['天厨星', '巳午子巳午申寅午酉亥'],
]

/** By the branches 子 to 亥. */
const YEAR_BRANCH_STARS: StarTable = [
  ['天喜', '酉申未午巳辰卯寅丑子亥戌'],
  ['天虚', '午未申酉戌亥子丑寅卯辰巳'],
  ['天哭', '午巳辰卯寅丑子亥戌酉申未'],
  ['天德', '酉戌亥子丑寅卯辰巳午未申'],
  ['红鸾', '卯寅丑子亥戌酉申未午巳辰'],
  ['龙池', '辰巳午未申酉戌亥子丑寅卯'],
  ['凤阁', '戌酉申未午巳辰卯寅丑子亥'],
  ['孤辰', '寅寅巳巳巳申申申亥亥亥寅'],
  ['寡宿', '戌戌丑丑丑辰辰辰未未未戌'],
  ['破碎', '巳丑酉巳丑酉巳丑酉巳丑酉'],
  ['大耗', '未午酉申亥戌丑子卯寅巳辰'],
  ['华盖', '辰丑戌未辰丑戌未辰丑戌未'],
  ['年解', '戌酉申未午巳辰卯寅丑子亥'],
  ['咸池', '酉午卯子酉午卯子酉午卯子'],
  ['劫煞', '巳寅亥申巳寅亥申巳寅亥申'],
  ['天马', '寅亥申巳寅亥申巳寅亥申巳'],
  ['蜚廉', '申酉戌巳午未寅卯辰亥子丑'],
  ['天空', '丑寅卯辰巳午未申酉戌亥子'],
  ['月德', '巳午未申酉戌亥子丑寅卯辰'],
]

export const GetYearGanStarMap = (yearPillar: Pillar): StarMap =>
  starsOfColumn(YEAR_STEM_STARS, stemOf(yearPillar))
export const GetYearZhiStarMap = (yearPillar: Pillar): StarMap =>
  starsOfColumn(YEAR_BRANCH_STARS, branchOf(yearPillar))

const SUI_QIAN = '岁建 晦气 丧门 贯索 官符 小耗 大耗 龙德 白虎 天德 吊客 病符'.split(' ')
const JIANG_QIAN = '将星 攀鞍 岁驿 息神 华盖 劫煞 灾煞 天煞 指背 咸池 月煞 亡神'.split(' ')
const BO_SHI = '博士 力士 青龙 小耗 将军 奏书 蜚廉 喜神 病符 大耗 伏兵 官府'.split(' ')

/** 岁前: forward from the branch of the year. */
export const getSuiQian = (yearBranch: Branch): Map<Branch, string> =>
  assign(branchesFrom(yearBranch, true), SUI_QIAN)

/** 将前: forward from the middle branch of the year's triad. */
export function getJiangQianShiErShen(yearBranch: Branch): Map<Branch, string> {
  const middle = triad('子午酉卯')[branchIndex(yearBranch)]
  return middle ? assign(branchesFrom(middle, true), JIANG_QIAN) : new Map()
}

/** 博士: from 禄存, forward for a man of a yang year and a woman of a yin year, backward for the others. */
export function getBoShi(yearPillar: Pillar, gender: Gender): Map<Branch, string> {
  const luCun = GetYearGanStarMap(yearPillar).get('禄存星')!
  return assign(branchesFrom(luCun, goesForward(gender, branchOf(yearPillar))), BO_SHI)
}
