/** The four-pillars chart view: what the frame of all chart views is set up with for this school. */
import type { Note } from '../../notes'
import { onDemand } from '../../ui'
import { BaseNoteWidget, type ChartViewDefinition, THEME_ENTRY } from '../frame'
import { BaziPanView } from './board-view'
import { type BaziChart, baziSchoolOf, castChart } from './chart'
import { TODAY } from './luck'
import { type BaziChoices, type BaziProps, type BaziSwitch, SWITCHES } from './options'

/** Boards of other schools on the same birth. Their code comes when their tab is opened. */
const QiMenOfBazi = onDemand(async () => (await import('../qimen')).QiMenOfBazi)
const QiMenPage = ({ view }: BaziProps) => <QiMenOfBazi note={view.note} />
const ZiweiOfBazi = onDemand(async () => (await import('../ziwei')).ZiweiOfBazi)
const ZiweiPage = ({ view }: BaziProps) => <ZiweiOfBazi note={view.note} />

const DEFINITION: ChartViewDefinition<BaziChart, BaziSwitch, BaziChoices> = {
  school: 'bazi',
  pageTitle: ({ note }) => (baziSchoolOf(note) === 0 ? '八字' : '岑迥八字'),
  cast: (note, { lateHourStaysToday }) => castChart(note, lateHourStaysToday),
  Board: BaziPanView,
  switches: SWITCHES,
  choices: () => ({ ...TODAY, headerFolded: true, showAllShenSha: false }),
  tabs: ({ switches }) => [
    { title: '八字命盘', page: 'board' },
    ...(switches.bzShowZiwei ? [{ title: '紫微同参', page: ZiweiPage, hasPicture: true }] : []),
    ...(switches.bzShowQimen ? [{ title: '奇门同参', page: QiMenPage, hasPicture: true }] : []),
    { title: '批注', page: 'notes' },
  ],
  menu: [
    THEME_ENTRY,
    { label: '紫微同参', turns: 'bzShowZiwei' },
    { label: '奇门同参', turns: 'bzShowQimen' },
    { label: '切换时间', turns: 'bzShowDateChageButton' },
  ],
  texts: ['name', 'Title', 'PaipanAnswer', 'PaipanFeedback'],
  firstSaveAfter: 500,
  hasWatermark: true,
}

export function BaziWidget({ note }: { readonly note: Note }) {
  return <BaseNoteWidget definition={DEFINITION} note={note} />
}
