/** Describes a query: which records, in which order, how many. */
import { compareValue } from './compare'
import { FieldPath } from './field-path'
import type { Filter } from './filter'
import type { ImmutableKestrumRecord } from './record'

/** Sorts by a field from its greatest value to its least; records without the field come last. */
export class SortOrder {
  readonly field: FieldPath

  constructor(field: string) {
    this.field = new FieldPath(field)
  }

  toString(): string {
    return `{${this.field.text}: desc}`
  }
}

export interface FinderOptions {
  readonly filter?: Filter | undefined
  readonly sortOrders?: readonly SortOrder[]
  readonly limit?: number | undefined
}

/** What decides a record's place in a result: the values that the query sorts by, then the key. */
export type SortRow = readonly unknown[]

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

  sortRow(record: ImmutableKestrumRecord): SortRow {
    return [...this.sortOrders.map(order => order.field.read(record)), record.key]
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

/** Fields descend, keys ascend; no two records of a store are equal. */
export function compareSortRows(a: SortRow, b: SortRow): number {
  const last = a.length - 1
  for (let index = 0; index < last; index++) {
    const order = compareValue(b[index], a[index])
    if (order !== 0) return order
  }
  return compareValue(a[last], b[last])
}
