/** The heaven plate turned over the earth plate, and the four lessons read from the two. */
import type { BranchIndex, StemIndex } from '../../calendar'
import { BRANCH_PHASES, LiurenConstant, LODGINGS, type RelationCode, STEM_PHASES } from './constant'

export interface Lesson {
  /** In the first lesson, where the day's stem lodges. */
  readonly lower: BranchIndex
  readonly upper: BranchIndex
  /** Of the lower to the upper; in the first lesson the stem itself is the lower. */
  readonly relation: RelationCode
}

export interface Plate {
  readonly dayStem: StemIndex
  readonly dayBranch: BranchIndex
  /** For each earth branch the heaven branch above it. */
  readonly tianPan: readonly BranchIndex[]
  readonly lessons: readonly [Lesson, Lesson, Lesson, Lesson]
  /** The heaven branches above the day's stem and above its branch. */
  readonly overStem: BranchIndex
  readonly overBranch: BranchIndex
}

/** `overZi` is the heaven branch above earth 子. */
export function layPlate(dayStem: StemIndex, dayBranch: BranchIndex, overZi: BranchIndex): Plate {
  const tianPan = Array.from({ length: 12 }, (_, earth) => (overZi + earth) % 12)
  const lesson = (lower: BranchIndex, phase = BRANCH_PHASES[lower]): Lesson => {
    const upper = tianPan[lower]
    return { lower, upper, relation: LiurenConstant.WXShengKe(phase, BRANCH_PHASES[upper]) }
  }
  const first = lesson(LODGINGS[dayStem], STEM_PHASES[dayStem])
  const third = lesson(dayBranch)
  return {
    dayStem,
    dayBranch,
    tianPan,
    lessons: [first, lesson(first.upper), third, lesson(third.upper)],
    overStem: first.upper,
    overBranch: third.upper,
  }
}
