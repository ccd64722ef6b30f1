/** What the twelve palaces show, seen from the selected one. */
import { BRANCHES, branchIndex, modulo } from '../../calendar'
import { type GongInfo, getLaiyin, type Transformation, ZiweiUtil } from '../../engines/ziwei'
import type { ZiweiChart } from './chart'

export type StarRank = 'main' | 'minor' | 'other'

export interface StarColumn {
  /** Two characters, one below the other. */
  readonly name: string
  readonly rank: StarRank
  /** 庙 to 陷 or 7 to 1; empty for a star without grade. */
  readonly level: string
  /** What the selected palace makes of the star, and how strong that is here. */
  readonly transformation?: { readonly kind: Transformation; readonly strength: number }
}

export interface PalaceCell {
  readonly palace: GongInfo
  readonly isSelected: boolean
  readonly isBody: boolean
  /** Ten at most. */
  readonly stars: readonly StarColumn[]
  /** 因, 2 and 3 of the 来因 palace, joined by "-". */
  readonly originMarks: string
  /** 2 and 3 counted from the selected palace. */
  readonly derivedMarks: string
  /** This palace sends its 禄 or its 忌 into the selected one (追). */
  readonly chase?: '禄' | '忌'
  /** What this palace is to the selected one: 财之兄. */
  readonly relation: string
  /** The 交友 palace of the selected one (宗). */
  readonly isKin: boolean
}

/** Clockwise from the top left corner of the board. */
const RING = [...'巳午未申酉戌亥子丑寅卯辰']

const LEVELS = '陷不平利得旺庙'
const RELATIONS_FORWARD = '命兄夫子财疾迁友官田福父'
const RELATIONS_BACKWARD = '命父福田官友迁疾财子夫兄'

export const selectedPalace = ({ pan }: ZiweiChart, selected: string | undefined): string =>
  selected ?? pan.laiyin[0]

export function palaceCells(chart: ZiweiChart, selected: string, hasNumbers: boolean): PalaceCell[] {
  const { pan, moment } = chart
  const from = pan.gongMap.get(selected)
  const derived =
    from && selected !== pan.laiyin[0]
      ? getLaiyin(pan.mingPanMap, pan.gender, pan.yinShou, pan.yearGan, moment.hour, moment.minute, selected)
      : undefined
  const relations = pan.shunXingGongWei ? RELATIONS_FORWARD : RELATIONS_BACKWARD
  return RING.map(branch => {
    const palace = pan.gongMap.get(branch)!
    const relation = from && relations[modulo(branchIndex(branch) - branchIndex(selected), 12)]
    return {
      palace,
      isSelected: branch === selected,
      isBody: branch === pan.shenGong,
      stars: starColumns(palace, from, hasNumbers),
      originMarks: marks(pan.laiyin, ['因', '2', '3'], branch),
      derivedMarks: derived ? marks(derived, ['', '2', '3'], branch) : '',
      chase: from && (['禄', '忌'] as const).find(kind => palace.siHua.get(kind)?.[1] === selected),
      relation: from ? `${from.gongName[0]}之${relation}` : '',
      isKin: relation === '友',
    }
  })
}

const marks = (places: readonly string[], signs: readonly string[], branch: string): string =>
  signs.filter((sign, index) => sign && places[index] === branch).join('-')

export const rankOf = (star: string): StarRank => {
  const isOneOf = (names: readonly string[]) => names.some(name => star.includes(name))
  return isOneOf(ZiweiUtil.zhuXing) ? 'main' : isOneOf(ZiweiUtil.fuXing) ? 'minor' : 'other'
}

/** Main stars in their order of rank, then secondary ones, then the others from the one that was placed last. */
function starColumns(palace: GongInfo, from: GongInfo | undefined, hasNumbers: boolean): StarColumn[] {
  const stars = [...palace.stars.keys()]
  const of = (rank: StarRank) => stars.filter(star => rankOf(star) === rank)
  const place = (star: string) => ZiweiUtil.zhuXing.findIndex(name => star.includes(name))
  const ordered = [
    ...of('main').sort((one, other) => place(one) - place(other)),
    ...of('minor'),
    ...of('other').reverse(),
  ]
  return ordered.slice(0, 10).map(star => {
    const grade = palace.stars.get(star)!.级别
    const kind = from && [...from.siHua].find(([, [receiver]]) => receiver.includes(star))?.[0]
    return {
      name: star.slice(0, 2),
      rank: rankOf(star),
      level: hasNumbers && LEVELS.includes(grade) && grade ? String(LEVELS.indexOf(grade) + 1) : grade,
      transformation: kind && { kind, strength: ZiweiUtil.sihuaLevel[kind]![palace.zhi]! },
    }
  })
}

/** Where a palace touches the middle of the board, in quarters of its width and height. */
const CORNERS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  巳: [0, 0],
  午: [1, 0],
  未: [3, 0],
  申: [4, 0],
  酉: [4, 1],
  戌: [4, 3],
  亥: [4, 4],
  子: [3, 4],
  丑: [1, 4],
  寅: [0, 4],
  卯: [0, 3],
  辰: [0, 1],
}

/** 三方四正: lines to the opposite palace and to the two of the same trine, and between these two. */
export function facingLines(selected: string): (readonly [from: readonly number[], to: readonly number[]])[] {
  const own = branchIndex(selected)
  if (own < 0) return []
  const at = (steps: number) => CORNERS[BRANCHES[(own + steps) % 12]!]!
  return [
    [at(0), at(6)],
    [at(0), at(4)],
    [at(0), at(8)],
    [at(4), at(8)],
  ]
}
