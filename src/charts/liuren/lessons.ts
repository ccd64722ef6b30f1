/** The name of a lesson (课): a day has twelve, one for each branch that can stand above its stem. */
import { type Branch, branchIndex, modulo, type Pillar, pairIndex, stemIndex } from '../../calendar'
import { LODGINGS } from '../../engines/liuren'
import { LESSON_TYPES } from './generated/lesson-types'

export interface Lesson {
  readonly day: Pillar
  /** The branch above the day's stem. */
  readonly upper: Branch
  /** 第一局 to 第十二局. */
  readonly number: string
  /** 伏吟, 元胎 and the like. */
  readonly types: readonly string[]
}

const NUMERALS = '一 二 三 四 五 六 七 八 九 十 十一 十二'.split(' ')

/** The first lesson has above the stem the branch on which it lodges; the next ones count backwards from there. */
export function lessonOf(day: Pillar, upper: Branch): Lesson {
  const branch = branchIndex(upper)
  const place = modulo(LODGINGS[stemIndex(day[0])] - branch, 12)
  const types = LESSON_TYPES.trim().split('\n')[pairIndex(day)].split('|')[branch]
  return { day, upper, number: `第${NUMERALS[place]}局`, types: types.split('，') }
}
