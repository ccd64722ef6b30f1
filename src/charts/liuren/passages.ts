/** Passages (通道): the hidden stems of two palaces combine, so a line joins them. Every chart has five. */
import { branchAt, STEMS, stemIndex, stemPartner } from '../../calendar'
import { LODGINGS } from '../../engines/liuren'
import type { LiurenChart } from './chart'

export interface Passage {
  /** Earth palaces, 子 = 0. */
  readonly from: number
  readonly to: number
  /** How many of its ends stand in the lessons or transmissions. */
  readonly weight: 0 | 1 | 2
}

/** With `countsLodging`, the branch on which the day's stem lodges stands in the lessons, too. */
export function passagesOf(chart: LiurenChart, countsLodging = false): Passage[] {
  const { dunGan, tianPan, sanChuan, siKe } = chart
  const present = new Set([...sanChuan, ...siKe])
  if (countsLodging) present.add(branchAt(LODGINGS[stemIndex(siKe[0])]))
  return STEMS.slice(0, 5).map((stem, index) => {
    const from = dunGan.indexOf(stem)
    const to = dunGan.indexOf(STEMS[stemPartner(index)])
    const weight = [from, to].filter(palace => present.has(tianPan[palace])).length as Passage['weight']
    return { from, to, weight }
  })
}
