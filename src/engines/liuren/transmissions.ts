/**
 * The three transmissions (三传). Nine methods are tried in their classical order; the first that applies to a plate
 * decides.
 */
import { type BranchIndex, branchOpposite, isYang, stemPartner, triad } from '../../calendar'
import { BRANCH_PHASES, branches, LiurenConstant, LODGINGS, STEM_PHASES } from './constant'
import type { Lesson, Plate } from './plate'

export type Transmissions = readonly [initial: BranchIndex, middle: BranchIndex, final: BranchIndex]

export interface TransmissionRules {
  /** How 涉害 decides: 0 by the rank of the lower branch (孟仲), anything else by depth first. */
  readonly sheHaiType: number
  /** On 丁卯, 己卯 and 辛卯 days an unturned plate ends with 卯. */
  readonly xinmaoFuyinYongxing: boolean
}

type Method = (plate: Plate, rules: TransmissionRules) => Transmissions | undefined

export const METHODS: Readonly<Record<string, Method>> = {
  贼克: zeiKe,
  比用: biYongKe,
  涉害: (plate, { sheHaiType }) => (sheHaiType === 0 ? sheHaiMengZhong(plate) : sheHaiDeep(plate)),
  遥克: yaoKeKe,
  昴星: maoXing,
  别责: bieZe,
  伏吟: fuYin,
  反吟: fanYin,
  八专: baZhuan,
}
const IN_ORDER = Object.values(METHODS)

export function getSanChuan(plate: Plate, rules: TransmissionRules): Transmissions {
  for (const method of IN_ORDER) {
    const transmissions = method(plate, rules)
    if (transmissions) return transmissions
  }
  throw new Error('此课不入九宗门')
}

const PUNISHED = branches('卯戌巳子辰申午丑寅酉未亥')
const POST_HORSES = branches(triad('寅申亥巳'))
const [ZI, MAO, SI, YOU] = branches('子卯巳酉')
const isUnturned = (plate: Plate) => plate.tianPan[0] === 0
const isOpposed = (plate: Plate) => plate.tianPan[0] === 6
/** 甲寅, 丁未, 己未, 庚申 and 癸丑: the stem lodges on its own branch, which leaves two lessons instead of four. */
const isUnited = (plate: Plate) => LODGINGS[plate.dayStem] === plate.dayBranch

/** From the initial transmission on, each is what stands above the one before. */
const chain = ({ tianPan }: Plate, initial: BranchIndex): Transmissions => [
  initial,
  tianPan[initial],
  tianPan[tianPan[initial]],
]
const uppers = (lessons: readonly Lesson[]) => [...new Set(lessons.map(lesson => lesson.upper))]
const likeTheDay =
  ({ dayStem }: Plate) =>
  (branch: BranchIndex) =>
    isYang(branch) === isYang(dayStem)

/** One lesson alone in which one side overcomes the other: 重审 from below, which goes first, else 元首. */
function zeiKe(plate: Plate): Transmissions | undefined {
  if (isUnturned(plate)) return undefined
  const fromBelow = uppers(plate.lessons.filter(lesson => lesson.relation === 1))
  const found = fromBelow.length ? fromBelow : uppers(plate.lessons.filter(lesson => lesson.relation === -1))
  return found.length === 1 ? chain(plate, found[0]) : undefined
}

/** Several such lessons: they compete, and first of all those whose upper has the polarity of the day's stem. */
function competitors(plate: Plate): { candidates: readonly Lesson[]; matching: readonly BranchIndex[] } {
  const fromBelow = plate.lessons.filter(lesson => lesson.relation === 1)
  const several = fromBelow.length > 1 ? fromBelow : plate.lessons.filter(lesson => lesson.relation === -1)
  const candidates = several.length > 1 ? several : []
  return { candidates, matching: uppers(candidates).filter(likeTheDay(plate)) }
}

/** Exactly one competitor matches the day: 知一. */
function biYongKe(plate: Plate): Transmissions | undefined {
  const { matching } = competitors(plate)
  return matching.length === 1 ? chain(plate, matching[0]) : undefined
}

/** 孟 are 寅申巳亥, 仲 子午卯酉, 季 辰戌丑未. */
const RANKS = { 孟: 2, 仲: 0, 季: 1 }
const ofRank = (lessons: readonly Lesson[], rank: keyof typeof RANKS) =>
  lessons.filter(lesson => lesson.lower % 3 === RANKS[rank])

/** The competitor that stands on a 孟 branch wins, then 仲, then 季; of equals the earlier lesson. */
function sheHaiMengZhong(plate: Plate): Transmissions | undefined {
  const { candidates, matching } = competitors(plate)
  const taken = matching.length ? candidates.filter(lesson => matching.includes(lesson.upper)) : candidates
  const [winner] = [...ofRank(taken, '孟'), ...ofRank(taken, '仲'), ...ofRank(taken, '季')]
  return winner && chain(plate, winner.upper)
}

/** The phases met on each earth branch: its own and those of the stems that lodge there. */
const PHASES_MET = BRANCH_PHASES.map((phase, branch) => [
  phase,
  ...STEM_PHASES.filter((_, stem) => LODGINGS[stem] === branch),
])

/**
 * How deep the upper wades on its way home over the earth plate: how many phases it meets that overcome it, when its
 * own lower does, or that it overcomes, when it overcomes its lower.
 */
function depth({ tianPan }: Plate, { upper, relation }: Lesson): number {
  let harm = 0
  for (let earth = tianPan.indexOf(upper); earth !== upper; earth = (earth + 1) % 12)
    for (const phase of PHASES_MET[earth])
      if (LiurenConstant.WXShengKe(BRANCH_PHASES[upper], phase) === -relation) harm++
  return harm
}

/** The deepest competitor wins; of equals the only one on a 孟 branch (见机), else the only one on a 仲 (察微). */
function sheHaiDeep(plate: Plate): Transmissions | undefined {
  const { candidates, matching } = competitors(plate)
  if (!candidates.length) return undefined
  // The one lesson where tradition does not follow the count.
  if (plate.dayStem === 9 && plate.dayBranch === 1 && plate.overStem === SI) return chain(plate, YOU)

  const isOut = (lesson: Lesson) => matching.length > 0 && !matching.includes(lesson.upper)
  const depths = candidates.map(lesson => (isOut(lesson) ? 0 : depth(plate, lesson)))
  const deepest = candidates.filter((_, index) => depths[index] === Math.max(...depths))
  if (deepest.length === 1) return chain(plate, deepest[0].upper)
  const meng = ofRank(deepest, '孟')
  const first = meng.length ? meng : ofRank(deepest, '仲')
  if (first.length === 1) return chain(plate, first[0].upper)
  // 辍瑕: no rank decides either.
  return chain(plate, isYang(plate.dayStem) ? plate.overStem : plate.overBranch)
}

/** No lesson overcomes within itself: an upper overcomes the day's stem from afar (蒿矢), or is overcome (弹射). */
function yaoKeKe(plate: Plate): Transmissions | undefined {
  if (isUnturned(plate) || isUnited(plate)) return undefined
  const related = (code: number) =>
    uppers(plate.lessons).filter(
      upper => LiurenConstant.WXShengKe(STEM_PHASES[plate.dayStem], BRANCH_PHASES[upper]) === code,
    )
  const arrows = related(-1)
  const found = arrows.length ? arrows : related(1)
  if (!found.length) return undefined
  const initial = found.length === 1 ? found[0] : found.findLast(likeTheDay(plate))
  if (initial === undefined) throw new Error('继续涉害遥克?')
  return chain(plate, initial)
}

/** Four different lessons without any overcoming look to 酉: yang days up (虎视), yin days down (冬蛇). */
function maoXing(plate: Plate): Transmissions | undefined {
  if (uppers(plate.lessons).length !== 4 || isOpposed(plate)) return undefined
  const { tianPan, overStem, overBranch } = plate
  return isYang(plate.dayStem)
    ? [tianPan[YOU], overBranch, overStem]
    : [tianPan.indexOf(YOU), overStem, overBranch]
}

/** Three different lessons borrow from a partner: the stem's on yang days, the next of the branch's triad on yin. */
function bieZe(plate: Plate): Transmissions | undefined {
  if (uppers(plate.lessons).length !== 3) return undefined
  const { dayStem, dayBranch, tianPan, overStem } = plate
  const initial = isYang(dayStem) ? tianPan[LODGINGS[stemPartner(dayStem)]] : (dayBranch + 4) % 12
  return [initial, overStem, overStem]
}

/** Nothing moves on an unturned plate, so each transmission is the branch that the one before punishes. */
function fuYin(plate: Plate, { xinmaoFuyinYongxing }: TransmissionRules): Transmissions | undefined {
  if (!isUnturned(plate)) return undefined
  const { dayStem, dayBranch, overStem, overBranch } = plate
  // 自信: a yin stem that neither overcomes its lodging nor is overcome begins with the day's branch.
  const fromBranch = !isYang(dayStem) && Math.abs(plate.lessons[0].relation) !== 1
  const [initial, other] = fromBranch ? [overBranch, overStem] : [overStem, overBranch]
  const middle = PUNISHED[initial] === initial ? other : PUNISHED[initial]
  if (xinmaoFuyinYongxing && fromBranch && dayBranch === MAO) return [initial, middle, MAO]
  const final = PUNISHED[middle]
  // 子 and 卯 punish each other, which would lead back to the beginning.
  const isStuck = fromBranch ? final === ZI || final === MAO : final === middle
  return [initial, middle, isStuck ? branchOpposite(middle) : final]
}

/** 反吟 without any overcoming: the post horse of the day's branch begins. */
function fanYin(plate: Plate): Transmissions | undefined {
  if (!isOpposed(plate)) return undefined
  return [POST_HORSES[plate.dayBranch], plate.overBranch, plate.overStem]
}

/** Three places on from the upper of the stem on yang days, three back from the upper of the last lesson on yin. */
function baZhuan(plate: Plate): Transmissions | undefined {
  if (!isUnited(plate)) return undefined
  const { overStem, lessons } = plate
  return [isYang(plate.dayStem) ? (overStem + 2) % 12 : (lessons[3].upper + 10) % 12, overStem, overStem]
}
