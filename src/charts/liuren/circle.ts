/**
 * The two round plates (运移盘): rings of signs around the earth branches' places, 子 below and 午 above. Lengths are in the
 * plate's own units, in which a letter of the board is as large as everywhere.
 */
import type { Run } from '../frame'
import { isOnVoidSeat, type LiurenChart, marksOf } from './chart'
import { type Passage, passagesOf } from './passages'

export interface Point {
  readonly x: number
  readonly y: number
}

export interface PlateSign extends Point, Run {
  readonly size: number
  readonly color?: 'red' | 'label'
  /** The branch has fallen into the void. */
  readonly isFramed?: boolean
}

export interface CircularPlate {
  /** How far from the centre the outermost signs reach. */
  readonly extent: number
  readonly circles: readonly number[]
  readonly signs: readonly PlateSign[]
  readonly lines: readonly { readonly from: Point; readonly to: Point; readonly weight: Passage['weight'] }[]
}

/** For a phone 390 wide; the drawing grows with the board. */
const RADIUS = 202

/** The palaces run clockwise from 子, straight below the centre. */
function pointAt(palace: number, radius: number): Point {
  const angle = ((palace + 3) * Math.PI) / 6
  return { x: radius * Math.cos(angle), y: radius * Math.sin(angle) }
}

type Sign = Omit<PlateSign, keyof Point | 'size'>

/** One ring of signs: how far out and how large they are, and which one stands over each palace. */
interface Ring {
  readonly radius: number
  readonly size: number
  readonly sign: (palace: number) => Sign
}

interface Plate {
  readonly circles: readonly number[]
  readonly rings: readonly Ring[]
  /** The branch on which the day's stem lodges stands in the lessons, too. */
  readonly countsLodging: boolean
}

const heavenBranches =
  (chart: LiurenChart, whenFallen: Sign['color']) =>
  (palace: number): Sign => {
    const text = chart.tianPan[palace]
    return isOnVoidSeat(chart, text) ? { text, color: whenFallen, isFramed: true } : { text, isBold: true }
  }

function firstPlate(chart: LiurenChart, fontOffset: number): Plate {
  const inner = 0.383 * RADIUS
  const outer = 0.617 * 0.9 * RADIUS
  const generals = ((RADIUS + outer) / 2) * 0.82
  const marked = (text: string, marks: string, otherwise?: Sign['color']): Sign => ({
    text,
    color: marks.includes(text) ? 'red' : otherwise,
  })
  return {
    circles: [inner, outer],
    countsLodging: true,
    rings: [
      { radius: (inner + outer) / 2, size: 18, sign: heavenBranches(chart, 'red') },
      { radius: generals, size: 18, sign: palace => marked(chart.tianJiang[palace], '贵龙') },
      {
        radius: generals + (18 + fontOffset) * 1.4,
        size: 16,
        sign: palace => marked(chart.dunGan[palace], '甲乙丙丁', 'label'),
      },
    ],
  }
}

function secondPlate(chart: LiurenChart, fontOffset: number): Plate {
  const generals = ((0.617 + 0.75) / 2) * RADIUS
  const pale =
    (texts: readonly string[]) =>
    (palace: number): Sign => ({ text: texts[palace], color: 'label' })
  return {
    circles: [0.383 * RADIUS, 0.617 * RADIUS],
    countsLodging: false,
    rings: [
      { radius: ((0.383 + 0.5) / 2) * RADIUS, size: 18, sign: heavenBranches(chart, 'label') },
      { radius: ((0.5 + 0.617) / 2 - 0.02) * RADIUS, size: 14, sign: pale(chart.dunGan) },
      { radius: generals, size: 18, sign: palace => ({ text: chart.tianJiang[palace] }) },
      { radius: generals + (18 + fontOffset) * 1.2, size: 14, sign: pale(chart.tianJiang2) },
    ],
  }
}

/** `fontOffset` is what the user's font size adds to every size. */
export function circularPlate(chart: LiurenChart, kind: 1 | 2, fontOffset = 0): CircularPlate {
  const { circles, rings, countsLodging } = (kind === 1 ? firstPlate : secondPlate)(chart, fontOffset)
  const [inner] = circles
  const signs = chart.tianPan.flatMap((heaven, palace): PlateSign[] => [
    ...marksOf(chart, heaven).map((text, index) => ({
      text,
      size: 12,
      ...pointAt(palace, inner - (16 + fontOffset) - index * (12 + fontOffset) * 1.2),
    })),
    ...rings.map(({ radius, size, sign }) => ({ ...sign(palace), size, ...pointAt(palace, radius) })),
  ])
  const lines = passagesOf(chart, countsLodging).map(({ from, to, weight }) => ({
    from: pointAt(from, inner),
    to: pointAt(to, inner),
    weight,
  }))
  const extent = Math.max(...rings.map(({ radius, size }) => radius + (size + fontOffset) * 0.6))
  return { extent, circles, signs, lines }
}
