/** The Qi Men chart view: what the frame of all chart views is set up with for this school. */
import type { Note } from '../../notes'
import { BaseNoteWidget, type ChartViewDefinition, EmbeddedChart, THEME_ENTRY } from '../frame'
import { QiMenBoard } from './board-view'
import { castChart, type QiMenChart } from './chart'
import { usualMethods } from './methods'
import { type QiMenChoices, type QiMenSwitch, SWITCHES } from './options'

const DEFINITION: ChartViewDefinition<QiMenChart, QiMenSwitch, QiMenChoices> = {
  school: 'qimen',
  pageTitle: '奇门遁甲',
  cast: (note, { lateHourStaysToday, choices }) =>
    castChart(note, lateHourStaysToday, choices.yueJiangChoice),
  Board: QiMenBoard,
  switches: SWITCHES,
  choices: () => ({ selectedGong: '', unfolded: [] }),
  tabs: () => [{ title: '批注', page: 'notes' }],
  helpViewKey: 'qmShowHelpView',
  menu: [
    THEME_ENTRY,
    { label: '显示辅助', turns: 'qmShowHelpView' },
    { label: '显示旺衰', turns: 'qmShowWangShuaiView' },
    { label: '显示格局', turns: 'qmShowGeJu' },
    { label: '显地盘神', turns: 'qmShowDpBaShenView' },
    { label: '日马日空', turns: 'qmShoRiMaRiKongView' },
    { label: '显五行色', turns: 'qmShowWuXingColorView' },
    { label: '遁甲穿壬', turns: 'qmShowChuanRenView' },
    { label: '切换时间', turns: 'qmShowDateChageButton' },
  ],
  texts: ['Title', 'PaipanAnswer', 'PaipanFeedback'],
  hasWatermark: true,
}

export function QiMenWidget({ note }: { readonly note: Note }) {
  return <BaseNoteWidget definition={DEFINITION} note={note} />
}

/** 奇门同参: the board alone, for the moment of a chart of Bazi. */
export const QiMenOfBazi = ({ note }: { readonly note: Note }) => (
  <EmbeddedChart definition={DEFINITION} note={note} changes={usualMethods()} />
)
