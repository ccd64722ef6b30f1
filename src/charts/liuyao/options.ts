/** What the user can set on a Liu Yao board. */
import type { BoardProps } from '../frame'
import type { LiuYaoChart } from './chart'

/** By the preferences that keep them, with their first values. */
export const SWITCHES = {
  /** The words of the classic under the board. */
  lyShowHelpView: true,
  /** The hidden lines. */
  lyShowFuShenView: true,
  /** Signs in the colour of their element. */
  lyShowWXColor: true,
}
export type LiuYaoSwitch = keyof typeof SWITCHES

export type LiuYaoProps = BoardProps<LiuYaoChart, LiuYaoSwitch>
