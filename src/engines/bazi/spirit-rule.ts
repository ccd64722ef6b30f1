/** How a rule finds its spirit: a table, read for a base of the natal chart, tells what a pillar must bear. */
import type { Table } from '../../calendar'

/** What a rule can start from. */
export interface Natal {
  readonly yearStem: string
  readonly dayStem: string
  readonly yearBranch: string
  readonly monthBranch: string
  readonly dayBranch: string
}

export interface SpiritRule<Base extends string> {
  readonly name: string
  readonly table: Table
  readonly from: readonly Base[]
  /** What of the pillar is held against the table; its branch, unless said otherwise. */
  readonly against?: 'branch' | 'stem' | 'either' | 'pillar'
}

/** Whether the table, read for the base, puts its spirit on the pillar. */
export function marks(
  { table, against = 'branch' }: Pick<SpiritRule<string>, 'table' | 'against'>,
  base: string,
  pillar: string,
): boolean {
  const targets = table[base]
  if (!targets) return false
  if (against === 'pillar') return targets.includes(pillar)
  return (
    (against !== 'branch' && targets.includes(pillar[0])) ||
    (against !== 'stem' && targets.includes(pillar[1]))
  )
}
