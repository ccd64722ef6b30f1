/** How the elements grow and fade: by branch, and by the season. */
import {
  BIRTH_BRANCHES,
  BRANCH_ELEMENTS,
  type Branch,
  branchAt,
  branchIndex,
  ELEMENTS,
  type Element,
  type ElementRelation,
  elementRelation,
  GROWTH_STAGES,
  STEM_ELEMENTS,
} from '../../../calendar'
import type { Run } from '../../frame'

export interface Stage {
  readonly name: string
  readonly color?: Run['color']
  readonly branch: Branch
}

const STAGE_COLORS: Readonly<Record<string, Run['color']>> = {
  长生: '火',
  冠带: '火',
  临官: '火',
  帝旺: '火',
  死: '水',
}

/** From 长生 on. Earth grows with water. */
export function stagesOf(element: Element): Stage[] {
  const birth = branchIndex(BIRTH_BRANCHES.water[STEM_ELEMENTS.indexOf(element)])
  return GROWTH_STAGES.map((name, index) => ({
    name,
    color: STAGE_COLORS[name],
    branch: branchAt(birth + index),
  }))
}

/** In the order in which they are recited. */
const MEMBERS: Readonly<Record<Element, string>> = {
  木: '甲乙寅卯',
  火: '丙丁巳午',
  土: '戊己辰戌丑未',
  金: '庚辛申酉',
  水: '壬癸亥子',
}

/** 木-甲乙寅卯 */
export const membersOf = (element: Element): string => `${element}-${MEMBERS[element]}`

/** What the month's element makes of another. */
const STRENGTHS: readonly (readonly [ElementRelation, string, Run['color']])[] = [
  ['same', '旺', '火'],
  ['child', '相', '木'],
  ['parent', '休', undefined],
  ['controller', '囚', undefined],
  ['controlled', '死', 'label'],
]

/** 木旺 火相 水休 金囚 土死 in a month of wood. */
export function strengthsIn(month: Branch): { element: Element; strength: Run }[] {
  const ofMonth = BRANCH_ELEMENTS[branchIndex(month)]
  return STRENGTHS.map(([relation, text, color]) => ({
    element: ELEMENTS.find(element => elementRelation(ofMonth, element) === relation)!,
    strength: { text, color },
  }))
}
