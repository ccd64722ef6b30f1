/** How strong (旺衰) a gate, a star or a stem is in a palace and in a month. */
import {
  BRANCH_ELEMENTS,
  branchIndex,
  type Element,
  type ElementRelation,
  elementRelation,
  growthStage,
  isYang,
  type Stem,
  stemIndex,
} from '../../calendar'
import { BaMenWX, JiuXingWX, PALACE_ELEMENTS } from './tables'

type Words = Readonly<Record<ElementRelation, string>>

/** By what the palace or the month is to the gate or star. */
const GATE_IN_PALACE: Words = { same: '旺', parent: '相', child: '休', controller: '死', controlled: '迫' }
const GATE_IN_MONTH: Words = { ...GATE_IN_PALACE, controlled: '囚' }
/** Stars thrive where they give: they are strongest in what they produce. */
const STAR: Words = { child: '旺', same: '相', controlled: '休', controller: '囚', parent: '废' }

/** Palace and month word, such as 旺.月相; empty for an empty gate. */
export function getBaMenWS(palace: string, monthBranch: string, gate: string): string {
  const name = gate.trim()
  return name && words(elementOf(name, BaMenWX[name]), palace, monthBranch, GATE_IN_PALACE, GATE_IN_MONTH)
}

/** As for gates. 天禽 and 天芮 may come under one name. */
export function getJiuXingWS(palace: string, monthBranch: string, star: string): string {
  const name = star.trim()
  const element = /^[禽芮]+$/.test(name) ? '土' : JiuXingWX[name]
  return name && words(elementOf(name, element), palace, monthBranch, STAR, STAR)
}

function elementOf(name: string, element: Element | undefined): Element {
  if (!element) throw new Error(`"${name}" is no gate or star of the Qi Men plate.`)
  return element
}

function words(self: Element, palace: string, monthBranch: string, inPalace: Words, inMonth: Words): string {
  const month = BRANCH_ELEMENTS[branchIndex(monthBranch)]
  const palaceWord = inPalace[elementRelation(self, PALACE_ELEMENTS[Number(palace)])]
  return `${palaceWord}.月${inMonth[elementRelation(self, month)]}`
}

/** The branches of the palaces 1 to 9; the centre has none. */
const PALACE_BRANCHES = ['', '子', '未申', '卯', '辰巳', '', '戌亥', '酉', '丑寅', '午']
const SHORT_STAGES: Readonly<Record<string, string>> = {
  长生: '生',
  沐浴: '沐',
  冠带: '冠',
  临官: '官',
  帝旺: '旺',
}

/** The growth stages of the stem at the palace's branches, in the order in which it passes them. */
export function getTianGanWS(palace: string, stem: string): string {
  const name: Stem = stem.trim()
  if (!name) return ''
  if (stemIndex(name) < 0) throw new Error(`"${name}" is no stem.`)
  // The one stage pair that is handed down the other way round.
  if (name === '甲' && palace === '6') return '生养'
  const stages = [...(PALACE_BRANCHES[Number(palace)] ?? '')].map(branch => {
    const stage = growthStage(name, branch)
    return SHORT_STAGES[stage] ?? stage
  })
  return (isYang(stemIndex(name)) ? stages : stages.reverse()).join('')
}
