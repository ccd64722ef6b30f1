/** Lessons, transmissions and heaven plate as tables of text: a pure function of chart and options for each. */
import { branchAt, branchIndex, stemIndex } from '../../calendar'
import { LODGINGS } from '../../engines/liuren'
import type { Run } from '../frame'
import { isOnVoidSeat, type LiurenChart } from './chart'
import { bold, colored, general, hiddenStem } from './signs'

export interface Cell {
  readonly run: Run
  /** A small hidden stem before the sign. */
  readonly prefix?: string
  /** The branch stands on a void seat. */
  readonly isFramed?: boolean
}
/** A place without a cell stays free. */
export type Row = readonly (Cell | undefined)[]

export interface TableOptions {
  readonly isColored: boolean
  /** Hidden stems in a row of their own, or small before each sign. */
  readonly hiddenStems?: 'row' | 'prefix'
}

/** From right to left, as they are read: each with its general above it. */
export function lessonRows(chart: LiurenChart, { isColored, hiddenStems }: TableOptions): Row[] {
  const { siKe, siKeTianJiang } = chart
  const hiddenAt = (sign: string): string => {
    const stem = stemIndex(sign)
    return stem < 0 ? chart.dunGan[chart.tianPan.indexOf(sign)] : branchAt(LODGINGS[stem])
  }
  const signs = (places: readonly number[]): Row =>
    places.map(place => ({
      run: bold(colored(siKe[place], isColored, 'green')),
      prefix: hiddenStems === 'prefix' ? hiddenAt(siKe[place]) : undefined,
    }))
  const rows = [
    [3, 2, 1, 0].map(lesson => ({ run: general(siKeTianJiang[lesson], isColored) })),
    signs([7, 5, 3, 1]),
    signs([6, 4, 2, 0]),
  ]
  if (hiddenStems !== 'row') return rows
  return [[7, 5, 3, 1].map(place => ({ run: { text: hiddenAt(siKe[place]), color: 'label' } })), ...rows]
}

/** One row each: relation, hidden stem, branch, general, and ☉ on a void seat. */
export function transmissionRows(chart: LiurenChart, isColored: boolean): Row[] {
  return chart.sanChuan.map((branch, index) => {
    const isFramed = isOnVoidSeat(chart, branch)
    return [
      { run: { text: chart.sanChuanLiuQin[index], color: 'label' } },
      { run: hiddenStem(chart.sanChuanDunGan[index], isColored) },
      { run: bold(colored(branch, isColored, 'red')), isFramed },
      { run: general(chart.sanChuanTianJiang[index], isColored) },
      isFramed ? { run: { text: '☉', color: 'label' } } : undefined,
    ]
  })
}

const at = (branches: string): number[] => [...branches].map(branchIndex)
const TOP = at('巳午未申')
const BOTTOM = at('寅丑子亥')
/** The rows between them, with the earth branch on each side. */
const SIDES = [at('辰酉'), at('卯戌')]

/** The earth branches keep their places in the square; inside stands the branch above each, outside its general. */
export function plateRows(chart: LiurenChart, isColored: boolean, withHiddenStems: boolean): Row[] {
  const branches = (places: readonly number[]): Cell[] =>
    places.map(place => ({ run: bold(colored(chart.tianPan[place], isColored, 'strong')) }))
  const generals = (places: readonly number[]): Cell[] =>
    places.map(place => ({ run: general(chart.tianJiang[place], isColored) }))
  const stems = (places: readonly number[]): Cell[] =>
    withHiddenStems ? places.map(place => ({ run: { text: chart.dunGan[place], color: 'label' } })) : []

  const edge = withHiddenStems ? [undefined, undefined] : [undefined]
  const across = (cells: readonly Cell[]): Row[] => (cells.length > 0 ? [[...edge, ...cells, ...edge]] : [])
  return [
    ...[stems(TOP), generals(TOP), branches(TOP)].flatMap(across),
    ...SIDES.map(([left, right]) => [
      ...stems([left]),
      ...generals([left]),
      ...branches([left]),
      undefined,
      undefined,
      ...branches([right]),
      ...generals([right]),
      ...stems([right]),
    ]),
    ...[branches(BOTTOM), generals(BOTTOM), stems(BOTTOM)].flatMap(across),
  ]
}
