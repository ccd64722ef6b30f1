/** The Zi Wei Dou Shu chart view: what the frame of all chart views is set up with for this school. */
import type { Note } from '../../notes'
import {
  BaseNoteWidget,
  type BoardProps,
  type ChartViewDefinition,
  EmbeddedChart,
  THEME_ENTRY,
} from '../frame'
import { ZiweiBoard } from './board-view'
import { castChart, type ZiweiChart } from './chart'
import { PalaceInfo } from './palace-info'

/** All years and the birth's data; the lines between palaces; the pages under the board; brightness as numbers. */
export type ZiweiSwitch = 'zwShowFullPaipanInfo' | 'zwShowSFSZLine' | 'zwShowHelpView' | 'zwShowNumLevel'

export interface ZiweiChoices {
  /** 0: 天盘, 1: 地盘, 2: 人盘. */
  readonly panType: number
  /** The branch of a palace, '' for none; the 来因 palace until the user has tapped one. */
  readonly selected: string | undefined
}

export type ZiweiProps = BoardProps<ZiweiChart, ZiweiSwitch, ZiweiChoices>

const DEFINITION: ChartViewDefinition<ZiweiChart, ZiweiSwitch, ZiweiChoices> = {
  school: 'ziwei',
  pageTitle: '紫微斗数',
  cast: (note, { isWanZiShiToday, choices }) => castChart(note, isWanZiShiToday, choices.panType),
  Board: ZiweiBoard,
  switches: {
    zwShowFullPaipanInfo: true,
    zwShowSFSZLine: true,
    zwShowHelpView: true,
    zwShowNumLevel: false,
  },
  choices: () => ({ panType: 0, selected: undefined }),
  helpViewKey: 'zwShowHelpView',
  tabs: () => [
    { title: '辅助', page: PalaceInfo },
    { title: '批注', page: 'notes' },
  ],
  menu: [
    THEME_ENTRY,
    { label: '显示辅助', turns: 'zwShowHelpView' },
    { label: '三方四正线', turns: 'zwShowSFSZLine' },
    { label: '精简盘面', turns: 'zwShowFullPaipanInfo', isInverted: true },
    { label: '庙旺数字', turns: 'zwShowNumLevel' },
  ],
  texts: ['name', 'Title', 'PaipanAnswer', 'PaipanFeedback'],
  widthAlone: 400,
}

export function ZIWEIWidget({ note }: { readonly note: Note }) {
  return <BaseNoteWidget definition={DEFINITION} note={note} />
}

/** The board alone, for the birth of a chart of Bazi. */
export const ZiweiOfBazi = ({ note }: { readonly note: Note }) => (
  <EmbeddedChart definition={DEFINITION} note={note} />
)
