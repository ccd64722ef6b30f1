/** The result of a live query: a sorted list that takes a change without moving everything behind it. */
import { compareSortRows, type Finder } from './finder'
import type { ImmutableKestrumRecord } from './record'

const CHUNK = 512

export class SortedRecords {
  readonly #finder: Finder
  /** Short lists, none of them empty, that follow one another. */
  readonly #chunks: ImmutableKestrumRecord[][] = []

  constructor(sorted: readonly ImmutableKestrumRecord[], finder: Finder) {
    this.#finder = finder
    for (let start = 0; start < sorted.length; start += CHUNK) {
      this.#chunks.push(sorted.slice(start, start + CHUNK))
    }
  }

  add(record: ImmutableKestrumRecord): void {
    if (this.#chunks.length === 0) this.#chunks.push([])
    const { index, chunk, place } = this.#find(record)
    chunk.splice(place, 0, record)
    if (chunk.length > 2 * CHUNK) this.#chunks.splice(index + 1, 0, chunk.splice(CHUNK))
  }

  /** The record must be in the list. */
  delete(record: ImmutableKestrumRecord): void {
    const { index, chunk, place } = this.#find(record)
    chunk.splice(place, 1)
    if (chunk.length === 0) this.#chunks.splice(index, 1)
  }

  first(limit = Number.POSITIVE_INFINITY): ImmutableKestrumRecord[] {
    // No chunk is empty, so this many hold enough.
    const chunks = this.#chunks.slice(0, limit)
    const all = ([] as ImmutableKestrumRecord[]).concat(...chunks)
    return all.length > limit ? all.slice(0, limit) : all
  }

  /** Where the record stands or belongs: the first place whose record does not come before it. */
  #find(record: ImmutableKestrumRecord) {
    const row = this.#finder.sortRow(record)
    const isBefore = (other: ImmutableKestrumRecord) => compareSortRows(this.#finder.sortRow(other), row) < 0
    const index = Math.min(
      firstNot(this.#chunks, chunk => isBefore(chunk.at(-1)!)),
      this.#chunks.length - 1,
    )
    const chunk = this.#chunks[index]!
    return { index, chunk, place: firstNot(chunk, isBefore) }
  }
}

/** Binary search: the first index whose entry fails a test that holds for all entries before it. */
function firstNot<T>(list: readonly T[], test: (entry: T) => boolean): number {
  let low = 0
  let high = list.length
  while (low < high) {
    const middle = (low + high) >>> 1
    if (test(list[middle]!)) low = middle + 1
    else high = middle
  }
  return low
}
