/** The twelve palaces: where 命宫 and 身宫 stand, palace names and stems, bureau, masters and the 来因 marks. */
import {
  type Branch,
  branchAt,
  branchIndex,
  type Element,
  isYang,
  modulo,
  monthStem,
  naYin,
  type Pillar,
  pillarOf,
  type Stem,
  stemIndex,
} from '../../calendar'
import { assign, branchesFrom, branchOf, type Gender, stemOf } from './branches'
import { Tuple2, Tuple3 } from './tuple'

/** Backward from 命宫. */
const PALACE_NAMES = '命宫 兄弟 夫妻 子女 财帛 疾厄 迁移 交友 官禄 田宅 福德 父母'.split(' ')

/** Which palace serves as 命宫: its own (天盘), the body palace (地盘) or the 福德 palace (人盘). */
export const PAN_TYPE = { 天盘: 0, 地盘: 1, 人盘: 2 } as const

/**
 * Life branch, the branches backward from the month's, and body branch. The hour is counted from the branch of the
 * month, backward for 命宫 and forward for 身宫.
 */
function getMingGongShenGong(
  month: number,
  hourPillar: Pillar,
  panType: number,
  fudeGong: Branch = '',
): Tuple3<Branch, readonly Branch[], Branch> {
  const monthBranch = branchAt(month + 1)
  const backward = branchesFrom(monthBranch, false)
  const forward = branchesFrom(monthBranch, true)
  const hour = branchOf(hourPillar)
  const fude = backward.indexOf(fudeGong)
  if (panType === PAN_TYPE.地盘) return new Tuple3(forward[hour], backward, backward[hour])
  if (panType === PAN_TYPE.人盘 && fude >= 0) return new Tuple3(backward[fude], backward, forward[fude])
  return new Tuple3(backward[hour], backward, forward[hour])
}

/** Palace names by branch, 命宫 first. */
export const mingPan = (lifeBranch: Branch): Map<Branch, string> =>
  assign(branchesFrom(lifeBranch, false), PALACE_NAMES)

/** Life branch, body branch and palace names. A leap month, a negative number, counts as the month it repeats. */
export function GetMsgMap(
  month: number,
  hourPillar: Pillar,
  panType: number,
  fudeGong: Branch = '',
): Tuple3<Branch, Branch, Map<Branch, string>> {
  const { item1: life, item3: body } = getMingGongShenGong(Math.abs(month), hourPillar, panType, fudeGong)
  return new Tuple3(life, body, mingPan(life))
}

/** The pillars of the twelve palaces from 寅 on; 子 and 丑 come last and repeat the stems of 寅 and 卯. */
export function GetYinShouArr(yearPillar: Pillar): Pillar[] {
  const year = stemOf(yearPillar)
  return Array.from({ length: 12 }, (_, i) => pillarOf(monthStem(year, i + 2), i + 2))
}

export const palacePillar = (palacePillars: readonly Pillar[], branch: Branch): Pillar | undefined =>
  palacePillars.find(pillar => pillar.includes(branch))

/** The numbers of the five bureaus (五行局) by element. */
const BUREAUS: Readonly<Record<Element, string>> = { 水: '2', 木: '3', 金: '4', 土: '5', 火: '6' }

/** Number and element of the bureau: the na yin of the palace on that branch decides. */
export function GetWuXing(
  branch: Branch,
  palacePillars: readonly Pillar[],
): Tuple2<string, Element> | Tuple2<null, null> {
  const element = naYin(palacePillar(palacePillars, branch) ?? '').at(-1) as Element | undefined
  return element ? new Tuple2(BUREAUS[element], element) : new Tuple2(null, null)
}

/** By the branches 子 to 亥. */
const LIFE_MASTERS = '贪狼 巨门 禄存 文曲 廉贞 武曲 破军 武曲 廉贞 文曲 禄存 巨门'.split(' ')
const BODY_MASTERS = '铃星 天相 天梁 天同 文昌 天机 火星 天相 天梁 天同 文昌 天机'.split(' ')

/** 命主 by the life branch and 身主 by the year branch. */
export const GetMsgZhu = (yearPillar: Pillar, lifeBranch: Branch): Tuple2<string | null, string | null> =>
  new Tuple2(LIFE_MASTERS[branchIndex(lifeBranch)] ?? null, BODY_MASTERS[branchOf(yearPillar)] ?? null)

/** A man of a yang year and a woman of a yin year go forward, the others backward. */
export const goesForward = (gender: Gender, yearIndex: number): boolean =>
  (gender === '男') === isYang(yearIndex)

/**
 * The 来因 palace, whose stem is that of the year, and two branches that clock and sex count out from it. A branch in
 * `selectGongName` takes the place of the 来因 palace. The palace names play no part.
 */
export function getLaiyin(
  _palaceNames: ReadonlyMap<Branch, string>,
  gender: Gender,
  palacePillars: readonly Pillar[],
  yearStem: Stem,
  hour: number,
  minute: number,
  selectGongName: Branch = '',
): [palace: Branch, firstMark: Branch, secondMark: Branch] {
  const palace = branchOf(palacePillar(palacePillars, selectGongName || yearStem) ?? '')
  const direction = goesForward(gender, stemIndex(yearStem)) ? 1 : -1
  const opposite = modulo(hour, 2) === 0 ? 6 : 0
  return [
    branchAt(palace),
    branchAt(palace + opposite + direction * Math.floor(minute / 10)),
    branchAt(palace + direction * (minute % 12)),
  ]
}
