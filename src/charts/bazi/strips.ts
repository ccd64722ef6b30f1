/** The strips of the luck panel as cells: cycles, years, months and days. */
import type { Pillar, Solar } from '../../calendar'
import type { BaziChart } from './chart'
import { daysOfMonth, type LuckYear, monthsOfYear } from './luck'
import { shortGods } from './ten-gods'

/** The gods of stem and branch in one character each; nothing where there is no room for them. */
export interface LuckPillar {
  readonly pillar: Pillar
  readonly gods?: readonly [stem: string, branch: string]
}

export interface LuckCell extends LuckPillar {
  /** Lines above the pillar. */
  readonly captions: readonly string[]
  readonly minorLuck?: LuckPillar
}

const withGods = ({ dayStem, school }: BaziChart, pillar: Pillar): LuckPillar => ({
  pillar,
  gods: pillar ? shortGods(dayStem, pillar, school) : undefined,
})

/** The first cell is childhood, which has no pillar. */
export const cycleCells = (chart: BaziChart): LuckCell[] =>
  chart.luck.cycles.map(({ startYear, startAge, pillar }) => ({
    captions: [`${startYear}`, `${startAge}岁`],
    ...withGods(chart, pillar),
  }))

export const yearCells = (chart: BaziChart, cycle: number): LuckCell[] =>
  chart.luck.cycles[cycle].years.map(({ year, age, pillar, minorLuck }) => ({
    captions: [`${year}`, `${age}岁`],
    ...withGods(chart, pillar),
    minorLuck: withGods(chart, minorLuck),
  }))

const dateOf = ({ month, day }: Solar, separator = '/') => `${month}${separator}${day}`

export const monthCells = (chart: BaziChart, year: LuckYear, isShort: boolean): LuckCell[] =>
  monthsOfYear(year).map(({ name, term, firstDay, pillar }) => ({
    captions: [name, term, dateOf(firstDay)],
    ...(isShort ? { pillar } : withGods(chart, pillar)),
  }))

export const dayCells = (chart: BaziChart, year: LuckYear, month: number, isShort: boolean): LuckCell[] =>
  daysOfMonth(year, month).map(({ date, pillar }) => ({
    captions: [dateOf(date, isShort ? '-' : '/')],
    ...(isShort ? { pillar } : withGods(chart, pillar)),
  }))
