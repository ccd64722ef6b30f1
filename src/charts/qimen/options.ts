/** What the user can set on a Qi Men board, and what is chosen on it. */
import type { BranchIndex } from '../../calendar'
import type { BoardProps } from '../frame'
import type { QiMenChart } from './chart'

/** By the preferences that keep them, with their first values. */
export const SWITCHES = {
  /** The notes under the board. */
  qmShowHelpView: true,
  /** Strength words of stems, stars and gates. */
  qmShowWangShuaiView: false,
  qmShowGeJu: true,
  /** The spirits of the earth plate. */
  qmShowDpBaShenView: false,
  /** Horse and void of the day in place of the hour's. */
  qmShoRiMaRiKongView: false,
  qmShowWuXingColorView: true,
  /** The Liu Ren ring around the palaces. */
  qmShowChuanRenView: false,
  /** The buttons that step through the hours. */
  qmShowDateChageButton: false,
}
export type QiMenSwitch = keyof typeof SWITCHES

export interface QiMenChoices {
  /** The marked palace, "1" to "9"; empty for none. */
  readonly selectedGong: string
  /** The ring's month general; nothing as long as it follows the moment. */
  readonly yueJiangChoice?: BranchIndex
  /** The kinds of rows that stand unfolded in the dialog over a palace. */
  readonly unfolded: readonly string[]
}

export type QiMenProps = BoardProps<QiMenChart, QiMenSwitch, QiMenChoices>
export type QiMenView = QiMenProps['view']
