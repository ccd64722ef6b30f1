/** The Liu Yao chart view: what the frame of all chart views is set up with for this school. */
import type { Note } from '../../notes'
import {
  BaseNoteWidget,
  type BoardProps,
  type ChartViewDefinition,
  LAYOUT_ENTRY,
  THEME_ENTRY,
} from '../frame'
import { LiuYaoBoard } from './board-view'
import { castChart, type LiuYaoChart } from './chart'
import { ClassicView } from './classic-view'

/** The words of the classic stand under the board; the hidden lines are shown; signs have the colour of their element. */
export type LiuYaoSwitch = 'lyShowHelpView' | 'lyShowFuShenView' | 'lyShowWXColor'

export type LiuYaoProps = BoardProps<LiuYaoChart, LiuYaoSwitch>

const DEFINITION: ChartViewDefinition<LiuYaoChart, LiuYaoSwitch> = {
  school: 'liuyao',
  pageTitle: '六爻排盘',
  cast: (note, { isWanZiShiToday }) => castChart(note, isWanZiShiToday),
  Board: LiuYaoBoard,
  switches: { lyShowHelpView: true, lyShowFuShenView: true, lyShowWXColor: true },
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
