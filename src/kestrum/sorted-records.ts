/**
 * The result of a live query: a sorted list that takes a change without moving everything behind it, and hands out
 * lists that cost next to nothing until someone looks into them.
 */
import { compareSortRows, type Finder } from './finder'
import type { ImmutableKestrumRecord } from './record'

const CHUNK = 512

export class SortedRecords {
  readonly #finder: Finder
  /** Short lists, none of them empty, that follow one another. A change replaces its list: others may hold the old one. */
  readonly #chunks: (readonly ImmutableKestrumRecord[])[] = []
  #length: number

  constructor(sorted: readonly ImmutableKestrumRecord[], finder: Finder) {
    this.#finder = finder
    this.#length = sorted.length
    for (let start = 0; start < sorted.length; start += CHUNK) {
      this.#chunks.push(sorted.slice(start, start + CHUNK))
    }
  }

  add(record: ImmutableKestrumRecord): void {
    this.#length += 1
    if (this.#length === 1) {
      this.#chunks.push([record])
      return
    }
    const { index, chunk, place } = this.#find(record)
    const changed = [...chunk.slice(0, place), record, ...chunk.slice(place)]
    const rest = changed.length > 2 * CHUNK ? [changed.splice(CHUNK)] : []
    this.#chunks.splice(index, 1, changed, ...rest)
  }

  /** The record must be in the list. */
  delete(record: ImmutableKestrumRecord): void {
    const { index, chunk, place } = this.#find(record)
    const changed = [...chunk.slice(0, place), ...chunk.slice(place + 1)]
    this.#chunks.splice(index, 1, ...(changed.length > 0 ? [changed] : []))
    this.#length -= 1
  }

  first(limit = Number.POSITIVE_INFINITY): readonly ImmutableKestrumRecord[] {
    // No chunk is empty, so this many hold enough.
    const chunks = this.#chunks.slice(0, limit)
    const length = Math.min(limit, this.#length)
    return lazyList(length, () => ([] as ImmutableKestrumRecord[]).concat(...chunks).slice(0, length))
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

/** A list that is made when the first of its entries is read. */
function lazyList<T>(length: number, make: () => readonly T[]): readonly T[] {
  let made: readonly T[] | undefined
  const list = () => {
    made ??= make()
    return made
  }
  return new Proxy<readonly T[]>([], {
    get: (_, key) => (key === 'length' ? length : Reflect.get(list(), key)),
    has: (_, key) => Reflect.has(list(), key),
  })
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
