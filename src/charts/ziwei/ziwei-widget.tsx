/** The Zi Wei Dou Shu chart view: what the frame of all chart views is set up with for this school. */
import type { Note } from '../../notes'
import { BaseNoteWidget, type ChartViewDefinition, EmbeddedChart, THEME_ENTRY } from '../frame'
import { ZiweiBoard } from './board-view'
import { castChart, type ZiweiChart } from './chart'
import { SWITCHES, type ZiweiChoices, type ZiweiSwitch } from './options'
import { PalaceInfo } from './palace-info'

const DEFINITION: ChartViewDefinition<ZiweiChart, ZiweiSwitch, ZiweiChoices> = {
  school: 'ziwei',
  pageTitle: '紫微斗数',
  cast: (note, { lateHourStaysToday, choices }) => castChart(note, lateHourStaysToday, choices.panType),
  Board: ZiweiBoard,
  switches: SWITCHES,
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
