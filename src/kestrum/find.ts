/** Runs queries over records in memory, with pauses for the event loop. */
import { cooperate } from './cooperator'
import { compareSortRows, type Finder, type SortRow } from './finder'
import type { ImmutableKestrumRecord } from './record'

type Records = readonly ImmutableKestrumRecord[]

/** The records must stand in the order of their keys. */
export async function findRecords(records: Records, finder: Finder): Promise<ImmutableKestrumRecord[]> {
  const { limit = Number.POSITIVE_INFINITY } = finder
  const sorted = finder.sortOrders.length > 0
  const found: ImmutableKestrumRecord[] = []
  for (let index = 0; index < records.length && (sorted || found.length < limit); index++) {
    // Reading the clock costs as much as testing a record.
    const pause = index % 64 === 0 ? cooperate() : undefined
    if (pause) await pause
    if (finder.matches(records[index]!)) found.push(records[index]!)
  }
  return sorted ? sortRecords(found, finder) : found
}

interface Entry {
  readonly row: SortRow
  readonly record: ImmutableKestrumRecord
}

const compare = (a: Entry, b: Entry): number => compareSortRows(a.row, b.row)

/** The first records in the order of the query, up to its limit: a merge sort of short runs. */
export async function sortRecords(records: Records, finder: Finder): Promise<ImmutableKestrumRecord[]> {
  const runLength = 1024
  let runs: Entry[][] = []
  for (let start = 0; start < records.length; start += runLength) {
    const run = records
      .slice(start, start + runLength)
      .map(record => ({ row: finder.sortRow(record), record }))
    runs.push(run.sort(compare).slice(0, finder.limit))
    const pause = cooperate()
    if (pause) await pause
  }
  while (runs.length > 1) {
    const merged: Entry[][] = []
    for (let index = 0; index < runs.length; index += 2) {
      merged.push((await merge(runs[index]!, runs[index + 1] ?? [])).slice(0, finder.limit))
    }
    runs = merged
  }
  return (runs[0] ?? []).map(entry => entry.record)
}

async function merge(a: Entry[], b: Entry[]): Promise<Entry[]> {
  if (a.length === 0 || b.length === 0 || compare(a.at(-1)!, b[0]!) < 0) return a.concat(b)
  // Notes mostly stand in the order of their making, which a query by time turns round.
  if (compare(b.at(-1)!, a[0]!) < 0) return b.concat(a)
  const result: Entry[] = []
  let fromA = 0
  let fromB = 0
  while (fromA < a.length && fromB < b.length) {
    result.push(compare(a[fromA]!, b[fromB]!) < 0 ? a[fromA++]! : b[fromB++]!)
    const pause = result.length % 64 === 0 ? cooperate() : undefined
    if (pause) await pause
  }
  return result.concat(a.slice(fromA), b.slice(fromB))
}
