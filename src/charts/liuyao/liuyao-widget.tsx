/** The Liu Yao chart view: what the frame of all chart views is set up with for this school. */
import type { Note } from '../../notes'
import { BaseNoteWidget, type ChartViewDefinition, LAYOUT_ENTRY, THEME_ENTRY } from '../frame'
import { LiuYaoBoard } from './board-view'
import { castChart, type LiuYaoChart } from './chart'
import { ClassicView } from './classic-view'
import { type LiuYaoSwitch, SWITCHES } from './options'

const DEFINITION: ChartViewDefinition<LiuYaoChart, LiuYaoSwitch> = {
  school: 'liuyao',
  pageTitle: '六爻排盘',
  cast: (note, { lateHourStaysToday }) => castChart(note, lateHourStaysToday),
  Board: LiuYaoBoard,
  switches: SWITCHES,
  layoutKey: 'lyLayoutTypeId',
  layoutStyles: ['LYLayOut1', 'LYLayOut2'],
  helpViewKey: 'lyShowHelpView',
  tabs: () => [
    { title: '辅助', page: ClassicView },
    { title: '批注', page: 'notes' },
  ],
  menu: [
    LAYOUT_ENTRY,
    THEME_ENTRY,
    { label: '显示辅助', turns: 'lyShowHelpView' },
    { label: '藏爻伏爻', turns: 'lyShowFuShenView' },
    { label: '显五行色', turns: 'lyShowWXColor' },
  ],
  texts: ['Title', 'PaipanAnswer', 'PaipanFeedback'],
  widthAlone: 500,
}

export function LiuYaoWidget({ note }: { readonly note: Note }) {
  return <BaseNoteWidget definition={DEFINITION} note={note} />
}
