/** The month general (月将) of Liu Ren and Qi Men: the branch that changes with each middle term, backwards from 丑. */
import { type CivilTime, compareMoments } from './civil'
import { Solar } from './solar'
import { TERM_KEYS } from './terms'
import { type BranchIndex, modulo } from './vocabulary'

/** The names of the twelve generals, by their branches. */
export const MONTH_GENERAL_NAMES: readonly string[] =
  '神后 大吉 功曹 太冲 天罡 太乙 胜光 小吉 传送 从魁 河魁 登明'.split(' ')

/** From the winter solstice of the year before to that of the year itself. */
const MIDDLE_TERMS = /* @__PURE__ */ TERM_KEYS.filter((_, place) => place % 2 === 1 && place < 26)

/** 丑 from 冬至 on, 子 from 大寒 on, 亥 from 雨水 on, and so forth. */
export function monthGeneral(moment: CivilTime): BranchIndex {
  const terms = Solar.fromDate(moment).getLunar().jieQiTable
  const passed = MIDDLE_TERMS.filter(key => compareMoments(terms.get(key)!, moment) < 0).length
  return modulo(2 - passed, 12)
}
