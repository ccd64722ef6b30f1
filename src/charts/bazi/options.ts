/** What the user can set on a four-pillars board, and what is chosen on it. */
import type { BoardProps } from '../frame'
import type { BaziChart } from './chart'
import type { LuckSelection } from './luck'

/** By the preferences that keep them, with their first values. */
export const SWITCHES = {
  /** Luck stays off the table of pillars. */
  bzIsHideLiuYun: false,
  /** All years stand in one grid. */
  bzIsAllLiunian: false,
  /** The buttons that step through the hours. */
  bzShowDateChageButton: false,
  /** The tabs with the Zi Wei and the Qi Men board of the birth. */
  bzShowZiwei: true,
  bzShowQimen: false,
}
export type BaziSwitch = keyof typeof SWITCHES

export interface BaziChoices extends LuckSelection {
  readonly headerFolded: boolean
  /** The table shows every spirit, not only the first two of each pillar. */
  readonly showAllShenSha: boolean
}

export type BaziProps = BoardProps<BaziChart, BaziSwitch, BaziChoices>
