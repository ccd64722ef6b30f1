/** Describes a query: which records, in which order, how many. */
import { compareValue } from './compare'
import { cooperate } from './cooperator'
import { FieldPath } from './field-path'
import type { Filter } from './filter'
import type { ImmutableKestrumRecord } from './record'

/** Sorts by a field from its greatest value to its least; records without the field come last. */
export class SortOrder {
  readonly #field: FieldPath

  constructor(field: string) {
    this.#field = new FieldPath(field)
  }

  compare(a: ImmutableKestrumRecord, b: ImmutableKestrumRecord): number {
    return compareValue(this.#field.read(b), this.#field.read(a))
  }

  toString(): string {
    return `{${this.#field.text}: desc}`
  }
}

export interface FinderOptions {
  readonly filter?: Filter | undefined
  readonly sortOrders?: readonly SortOrder[]
  readonly limit?: number | undefined
}

export class Finder {
  readonly filter: Filter | undefined
  readonly sortOrders: readonly SortOrder[]
  readonly limit: number | undefined

  constructor({ filter, sortOrders = [], limit }: FinderOptions = {}) {
    this.filter = filter
    this.sortOrders = [...sortOrders]
    this.limit = limit
  }

  withoutLimit(): Finder {
    return new Finder({ filter: this.filter, sortOrders: this.sortOrders })
  }

  matches(record: ImmutableKestrumRecord): boolean {
    return !this.filter || this.filter.matchesRecord(record)
  }

  /** The order of the results; records that sort alike come in the order of their keys. */
  readonly compareThenKey = (a: ImmutableKestrumRecord, b: ImmutableKestrumRecord): number => {
    for (const order of this.sortOrders) {
      const result = order.compare(a, b)
      if (result !== 0) return result
    }
    return compareValue(a.key, b.key)
  }

  toString(): string {
    const parts = [
      this.filter && `filter: ${this.filter}`,
      `sort: [${this.sortOrders.join(', ')}]`,
      this.limit !== undefined && `limit: ${this.limit}`,
    ]
    return `Finder({${parts.filter(Boolean).join(', ')}})`
  }
}

/** Runs a query over records that stand in the order of their keys. */
export async function findRecords(
  records: readonly ImmutableKestrumRecord[],
  finder: Finder,
): Promise<ImmutableKestrumRecord[]> {
  const { limit = Number.POSITIVE_INFINITY } = finder
  const sorted = finder.sortOrders.length > 0
  const found: ImmutableKestrumRecord[] = []
  for (let index = 0; index < records.length && (sorted || found.length < limit); index++) {
    // Reading the clock costs as much as testing a record.
    const pause = index % 64 === 0 ? cooperate() : undefined
    if (pause) await pause
    if (finder.matches(records[index]!)) found.push(records[index]!)
  }
  return sorted ? (await sortRecords(found, finder.compareThenKey)).slice(0, limit) : found
}

type Compare<T> = (a: T, b: T) => number

/** A stable merge sort that pauses between its runs. */
export async function sortRecords<T>(list: readonly T[], compare: Compare<T>): Promise<T[]> {
  const runLength = 1024
  let runs: T[][] = []
  for (let start = 0; start < list.length; start += runLength) {
    runs.push(list.slice(start, start + runLength).sort(compare))
    const pause = cooperate()
    if (pause) await pause
  }
  while (runs.length > 1) {
    const merged: T[][] = []
    for (let index = 0; index < runs.length; index += 2) {
      merged.push(await merge(runs[index]!, runs[index + 1] ?? [], compare))
    }
    runs = merged
  }
  return runs[0] ?? []
}

async function merge<T>(a: T[], b: T[], compare: Compare<T>): Promise<T[]> {
  if (a.length === 0 || b.length === 0 || compare(a.at(-1)!, b[0]!) <= 0) return a.concat(b)
  // Notes mostly stand in the order of their making, which a query by time turns round.
  if (compare(b.at(-1)!, a[0]!) < 0) return b.concat(a)
  const result: T[] = []
  let fromA = 0
  let fromB = 0
  while (fromA < a.length && fromB < b.length) {
    result.push(compare(a[fromA]!, b[fromB]!) <= 0 ? a[fromA++]! : b[fromB++]!)
    const pause = result.length % 64 === 0 ? cooperate() : undefined
    if (pause) await pause
  }
  return result.concat(a.slice(fromA), b.slice(fromB))
}
