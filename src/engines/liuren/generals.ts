/** The noble person (贵人) of a day and the twelve generals that follow it round the plate. */
import { type BranchIndex, modulo, type StemIndex, type Table } from '../../calendar'
import { branches, type LiuRenPhase, PHASES } from './constant'

/** The twelve generals in their order: a cast names them by one sign, boards also in full. */
export const GENERAL_NAMES: Table = {
  贵: '贵人',
  蛇: '腾蛇',
  雀: '朱雀',
  合: '六合',
  勾: '勾陈',
  龙: '青龙',
  空: '天空',
  虎: '白虎',
  常: '太常',
  玄: '玄武',
  阴: '太阴',
  后: '天后',
}
export const GENERALS: readonly string[] = Object.keys(GENERAL_NAMES)
export const GENERAL_PHASES: readonly LiuRenPhase[] = [...'土火火木土木土金土水金水'].map(phase =>
  (PHASES as readonly string[]).indexOf(phase),
)

/** Day noble and night noble of each stem, by the verses of the two schools: 甲戊庚牛羊 and 甲羊戊庚牛. */
const NOBLES = [
  { day: branches('丑子亥亥丑子丑午巳巳'), night: branches('未申酉酉未申未寅卯卯') },
  { day: branches('未申酉亥丑子丑寅卯巳'), night: branches('丑子亥酉未申未午巳卯') },
]

/**
 * The chosen noble and the other one. `guiRenType` is the school, 0 or else; `guiRenMethod` 1 takes the day noble, 2
 * the night noble, and anything else decides by the hour.
 */
export function qiGuiRen(
  dayStem: StemIndex,
  guiRenType: number,
  shiZhi: BranchIndex,
  guiRenMethod: number,
): readonly [chosen: BranchIndex, other: BranchIndex] {
  const school = NOBLES[guiRenType === 0 ? 0 : 1]
  const day = school.day[dayStem]
  const night = school.night[dayStem]
  const isDaytime = shiZhi >= 3 && shiZhi <= 8
  const takesDay = guiRenMethod === 1 || (guiRenMethod !== 2 && isDaytime)
  return takesDay ? [day, night] : [night, day]
}

/**
 * For each earth branch the general above it, when the noble rides that heaven branch. From 亥 to 辰 the noble leads
 * them forward over the earth branches, from 巳 to 戌 backward.
 */
export function getTianJiangByGuiRen(tianPan: readonly BranchIndex[], noble: BranchIndex): number[] {
  const seat = tianPan.indexOf(noble)
  const isForward = seat < 5 || seat === 11
  return tianPan.map((_, earth) => modulo(isForward ? earth - seat : seat - earth, 12))
}
