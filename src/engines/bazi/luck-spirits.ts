/** The spirits that a luck pillar brings to a natal chart. */
import { BIRTH_BRANCHES } from '../../calendar'
import { byStem } from '../shared'
import { marks, type Natal, type SpiritRule } from './spirit-rule'
import { BaZiShenShaMap as T } from './spirit-tables'

const YUAN_CHENG = byStem(BIRTH_BRANCHES.fire)
const TIAN_GUAN = byStem('未辰巳酉戌卯亥申寅午')
const TIAN_FU = byStem('辛酉 庚申 癸亥 壬子 乙卯 甲寅 丁巳 丙午 己丑己未 戊辰戊戌')
const CI_GUAN = byStem('庚寅 辛卯 乙巳 戊午 丁巳 庚午 壬申 癸酉 癸亥 丙子')
const MU_SHA = byStem(
  '庚辰庚戌 辛丑辛未 壬辰壬戌 癸丑癸未 甲辰甲戌 乙丑乙未 丙辰丙戌 丁丑丁未 戊辰戊戌 己丑己未',
)

/** In the order of the result; a folded board shows only the first two names. */
const RULES: readonly SpiritRule<keyof Natal>[] = [
  { name: '天乙', table: T.TIAN_YI_GUI_REN, from: ['yearStem', 'dayStem'] },
  { name: '文昌', table: T.WEN_CHANG_GUI_REN, from: ['yearStem', 'dayStem'] },
  { name: '国印', table: T.GUO_YIN, from: ['yearStem', 'dayStem'] },
  { name: '太极', table: T.TAI_JI_GUI_REN, from: ['yearStem'] },
  { name: '天官', table: TIAN_GUAN, from: ['yearStem'] },
  { name: '禄神', table: T.LU_SHEN, from: ['dayStem'] },
  { name: '垣城', table: YUAN_CHENG, from: ['dayStem'] },
  { name: '阳刃', table: T.YANG_REN, from: ['dayStem'] },
  { name: '金輿', table: T.JIN_YU, from: ['dayStem'] },
  { name: '天福', table: TIAN_FU, from: ['dayStem'], against: 'pillar' },
  { name: '词馆', table: CI_GUAN, from: ['dayStem'], against: 'pillar' },
  { name: '墓煞', table: MU_SHA, from: ['dayStem'], against: 'pillar' },
  { name: '将星', table: T.JIANG_XING, from: ['dayBranch'] },
  { name: '驿马', table: T.YI_MA, from: ['dayBranch'] },
  { name: '华盖', table: T.HUA_GAI, from: ['dayBranch'] },
  { name: '桃花', table: T.TAO_HUA, from: ['dayBranch'] },
  { name: '亡神', table: T.WANG_SHEN, from: ['dayBranch'] },
  { name: '劫煞', table: T.JIE_SHA, from: ['dayBranch'] },
  { name: '天德', table: T.TIAN_DE_GUI_REN, from: ['monthBranch'], against: 'either' },
  { name: '月德', table: T.YUE_DE_GUI_REN, from: ['monthBranch'], against: 'either' },
  { name: '将星', table: T.JIANG_XING, from: ['yearBranch'] },
  { name: '驿马', table: T.YI_MA, from: ['yearBranch'] },
  { name: '华盖', table: T.HUA_GAI, from: ['yearBranch'] },
  { name: '桃花', table: T.TAO_HUA, from: ['yearBranch'] },
  { name: '天喜', table: T.TIAN_XI, from: ['yearBranch'] },
  { name: '红鸾', table: T.HONG_LUAN, from: ['yearBranch'] },
  { name: '孤辰', table: T.GU_CHEN, from: ['yearBranch'] },
  { name: '寡宿', table: T.SU_GUA, from: ['yearBranch'] },
  { name: '劫煞', table: T.JIE_SHA, from: ['yearBranch'] },
  { name: '灾煞', table: T.ZAI_SHA, from: ['yearBranch'] },
]

/** `natal` holds the eight characters, stem before branch, from year to hour. */
export function luckSpirits(natal: readonly string[], luckPillar: string): string[] {
  if (natal.length < 8) throw new Error(`A chart has eight characters, not ${natal.length}`)
  const [yearStem, yearBranch, , monthBranch, dayStem, dayBranch] = natal
  const bases: Natal = { yearStem, yearBranch, monthBranch, dayStem, dayBranch }
  const found = RULES.filter(rule => rule.from.some(base => marks(rule, bases[base], luckPillar)))
  return [...new Set(found.map(rule => rule.name))]
}
