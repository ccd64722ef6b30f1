/** What the user can set on a Zi Wei board, and what is chosen on it. */
import type { BoardProps } from '../frame'
import type { ZiweiChart } from './chart'

/** By the preferences that keep them, with their first values. */
export const SWITCHES = {
  /** All years and the birth's data. */
  zwShowFullPaipanInfo: true,
  /** The lines between palaces. */
  zwShowSFSZLine: true,
  /** The pages under the board. */
  zwShowHelpView: true,
  /** Brightness as numbers. */
  zwShowNumLevel: false,
}
export type ZiweiSwitch = keyof typeof SWITCHES

export interface ZiweiChoices {
  /** 0: 天盘, 1: 地盘, 2: 人盘. */
  readonly panType: number
  /** The branch of a palace, '' for none; the 来因 palace until the user has tapped one. */
  readonly selected: string | undefined
}

export type ZiweiProps = BoardProps<ZiweiChart, ZiweiSwitch, ZiweiChoices>
