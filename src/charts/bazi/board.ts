/** The table of pillars as rows and cells: the four natal pillars, and beside them the selected luck. */
import { type Element, HIDDEN_STEMS, LunarUtil, type Pillar } from '../../calendar'
import { BaziUtil } from '../../engines/bazi'
import { type Line, sign } from '../frame'
import type { BaziChart } from './chart'
import { daysOfMonth, type LuckSelection, monthsOfYear } from './luck'
import { BZZhuanHuan, stemGod } from './ten-gods'

/** What stands in the board's column under one pillar. */
export interface Column {
  readonly title: string
  readonly pillar: Pillar
  readonly god: string
  readonly hiddenStems: readonly string[]
  readonly spirits: readonly string[]
}

export interface Row {
  readonly label: string
  readonly cells: readonly (readonly Line[])[]
}

const FOLDED_SPIRITS = 2

interface RowRule {
  readonly label: string
  /** Only in the board of this school. */
  readonly school?: BaziChart['school']
  readonly lines: (column: Column, chart: BaziChart, showAllShenSha: boolean) => readonly Line[]
}

const plain = (text: string): readonly Line[] => [[{ text }]]
const stage = (pillar: string, { school }: BaziChart) => plain(BaziUtil.getGanChangSheng(pillar, school))

const ROWS: readonly RowRule[] = [
  { label: '日期', lines: ({ title }) => [[{ text: title, color: 'label' }]] },
  { label: '干神', lines: ({ god }) => plain(god) },
  { label: '天干', lines: ({ pillar }) => [[sign(pillar[0])]] },
  { label: '地支', lines: ({ pillar }) => [[sign(pillar[1])]] },
  {
    label: '支神',
    school: 1,
    lines: ({ pillar }, { dayStem }) => plain(BZZhuanHuan.getZhiShen(pillar[1], dayStem)),
  },
  {
    label: '藏干',
    school: 0,
    lines: ({ hiddenStems }, { dayStem, school }) =>
      hiddenStems.map(stem => [
        sign(stem),
        { text: BaziUtil.getShiShenSimple(stemGod(dayStem, stem, school)) },
      ]),
  },
  {
    label: '纳音',
    lines: ({ pillar }) => {
      const text = BaziUtil.getNaYin(pillar)
      return [[{ text, color: text[2] as Element }]]
    },
  },
  { label: '星运', lines: ({ pillar }, chart) => stage(chart.dayStem + pillar[1], chart) },
  { label: '自坐', school: 0, lines: ({ pillar }, chart) => stage(pillar, chart) },
  { label: '旬空', school: 0, lines: ({ pillar }) => plain(LunarUtil.getXunKong(pillar)) },
  {
    label: '神煞',
    school: 0,
    lines: ({ spirits }, _, showAllShenSha) =>
      (showAllShenSha ? spirits : spirits.slice(0, FOLDED_SPIRITS)).map(text => [{ text }]),
  },
]

export function boardRows(chart: BaziChart, columns: readonly Column[], showAllShenSha: boolean): Row[] {
  return ROWS.filter(({ school }) => school === undefined || school === chart.school).map(
    ({ label, lines }) => ({
      label,
      cells: columns.map(column => lines(column, chart, showAllShenSha)),
    }),
  )
}

export function natalColumns({ pillars, dayStem, school, isMale, spirits }: BaziChart): Column[] {
  return pillars.map((pillar, place) => ({
    title: ['年柱', '月柱', '日柱', '时柱'][place],
    pillar,
    god: place === 2 ? (isMale ? '元男' : '元女') : stemGod(dayStem, pillar[0], school),
    hiddenStems: HIDDEN_STEMS[pillar[1]],
    spirits: spirits[place],
  }))
}

/** The columns of a resolved selection: cycle, year, minor luck, month and day, as far as they are selected. */
export function luckColumns(chart: BaziChart, selection: LuckSelection): Column[] {
  const { dayStem, school, pillars } = chart
  const natal = [...pillars.join('')]
  return selectedPillars(chart, selection).map(([title, pillar]) => ({
    title,
    pillar,
    god: stemGod(dayStem, pillar[0], school),
    hiddenStems: BaziUtil.getCangGan(pillar[1]) ?? [],
    spirits: BaziUtil.getYunShenShaList(natal, pillar),
  }))
}

function selectedPillars(
  { school, luck }: BaziChart,
  { selectedDayunId, selectedLiunianId, selectedLiuyueId, selectedLiuriId }: LuckSelection,
): [title: string, pillar: Pillar][] {
  const cycle = luck.cycles[selectedDayunId]
  const year = cycle.years[selectedLiunianId]
  const found: [string, Pillar][] = []
  if (cycle.pillar) found.push(['大运', cycle.pillar])
  else if (school === 0) {
    // Childhood has no pillar of its own: minor luck rules it, unless there is none.
    found.push(luck.hasNoChildhood ? ['大运', luck.cycles[1].pillar] : ['小运', year.minorLuck])
  }
  found.push(['流年', year.pillar])
  if (school === 1) found.push(['小运', year.minorLuck])
  if (selectedLiuyueId >= 0) {
    found.push(['流月', monthsOfYear(year)[selectedLiuyueId].pillar])
    // After a step through the hours the same month may be that of another year, and a day shorter.
    const day = selectedLiuriId >= 0 && daysOfMonth(year, selectedLiuyueId)[selectedLiuriId]
    if (school === 0 && day) found.push(['流日', day.pillar])
  }
  return found
}
