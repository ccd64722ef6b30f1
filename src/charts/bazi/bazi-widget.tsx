/** The four-pillars chart view: what the frame of all chart views is set up with for this school. */
import type { Note } from '../../notes'
import { BaseNoteWidget, type BoardProps, type ChartViewDefinition, THEME_ENTRY } from '../frame'
import { BaziPanView } from './board-view'
import { type BaziChart, castChart, schoolOf } from './chart'
import { type LuckSelection, TODAY } from './luck'

/** Luck stays off the table of pillars; all years stand in one grid; buttons step through the hours. */
export type BaziSwitch = 'bzIsHideLiuYun' | 'bzIsAllLiunian' | 'bzShowDateChageButton'

export interface BaziChoices extends LuckSelection {
  readonly headerFolded: boolean
  /** The table shows every spirit, not only the first two of each pillar. */
  readonly showAllShenSha: boolean
}

export type BaziProps = BoardProps<BaziChart, BaziSwitch, BaziChoices>

const DEFINITION: ChartViewDefinition<BaziChart, BaziSwitch, BaziChoices> = {
  school: 'bazi',
  pageTitle: ({ note }) => (schoolOf(note) === 0 ? '八字' : '岑迥八字'),
  cast: (note, { isWanZiShiToday }) => castChart(note, isWanZiShiToday),
  Board: BaziPanView,
  switches: { bzIsHideLiuYun: false, bzIsAllLiunian: false, bzShowDateChageButton: false },
  choices: () => ({ ...TODAY, headerFolded: true, showAllShenSha: false }),
  tabs: () => [
    { title: '八字命盘', page: 'board' },
    { title: '批注', page: 'notes' },
  ],
  menu: [THEME_ENTRY, { label: '切换时间', turns: 'bzShowDateChageButton' }],
  texts: ['name', 'Title', 'PaipanAnswer', 'PaipanFeedback'],
  firstSaveAfter: 500,
  hasWatermark: true,
}

export function BaziWidget({ note }: { readonly note: Note }) {
  return <BaseNoteWidget definition={DEFINITION} note={note} />
}
