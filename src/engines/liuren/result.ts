/** A cast Liu Ren chart in texts, and the last one cast. */
import type { Branch, BranchIndex, Element, Pillar } from '../../calendar'

/** Lists of twelve belong to the earth branches from 子 on: the entry tells what stands above the branch. */
export interface LiuRenResult {
  /** Stem and branch of year, month, day and hour. */
  readonly siZhu: readonly string[]
  /** The month's general (月将), a branch. */
  readonly yueJiang: Branch
  readonly tianPan: readonly Branch[]
  /** The generals after the chosen noble person, and after the other one. */
  readonly tianJiang: readonly string[]
  readonly tianJiang2: readonly string[]
  /** 妻财, 官鬼, 子女, 父母 or 兄弟. */
  readonly tianPanLiuQin: readonly string[]
  /** The four lessons, each its lower and its upper; the first lower is the day's stem. */
  readonly siKe: readonly string[]
  readonly siKeWuXing: readonly (Element | '')[]
  /** The generals above the four uppers. */
  readonly siKeTianJiang: readonly string[]
  /** Initial, middle and final transmission. */
  readonly sanChuan: readonly Branch[]
  /** Like `dunGan`. */
  readonly sanChuanDunGan: readonly string[]
  /** 财, 官, 子, 父 or 兄. */
  readonly sanChuanLiuQin: readonly string[]
  readonly sanChuanTianJiang: readonly string[]
  /** The stem that the day's decade hides under the heaven branch, 〇 when the branch is void. */
  readonly dunGan: readonly string[]
  readonly xunShou: Decade
}

/** The first pair of the day's decade, its two void branches, and the branch of its 丁. */
export type Decade = readonly [head: Pillar, voids: string, ding: BranchIndex]

const blank = (length: number): ''[] => Array<''>(length).fill('')

/** The last chart that any view cast, replaced as a whole; a view that must not lose its own keeps what `norva` returns. */
export let LiuRenResult: LiuRenResult = {
  siZhu: blank(8),
  yueJiang: '',
  tianPan: blank(12),
  tianJiang: blank(12),
  tianJiang2: blank(12),
  tianPanLiuQin: blank(12),
  siKe: blank(8),
  siKeWuXing: blank(8),
  siKeTianJiang: blank(4),
  sanChuan: blank(3),
  sanChuanDunGan: blank(3),
  sanChuanLiuQin: blank(3),
  sanChuanTianJiang: blank(3),
  dunGan: [],
  xunShou: ['', '', -1],
}

export function publish(result: LiuRenResult): void {
  LiuRenResult = result
}
