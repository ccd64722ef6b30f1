/** Pages of the AI server's lists. */
import { RecordReader } from '../../base'

type ReadItem<T> = (entry: unknown, name: string) => T

/** A page by its number. */
export interface PagedData<T> {
  readonly page: number
  readonly perPage: number
  readonly total: number | undefined
  readonly lastPage: number | undefined
  readonly data: readonly T[]
}

export function readPagedData<T>(source: unknown, item: ReadItem<T>): PagedData<T> {
  const reader = new RecordReader(source, 'PagedData')
  return {
    page: reader.integer('page', 1),
    perPage: reader.integer('per_page', 20),
    total: reader.integer('total', undefined),
    lastPage: reader.integer('last_page', undefined),
    data: reader.list('data', item),
  }
}

/** A page that continues after an id. */
export interface OffsetPageData<T> {
  readonly lastId: number
  readonly data: readonly T[]
}

export function readOffsetPageData<T>(source: unknown, item: ReadItem<T>): OffsetPageData<T> {
  const reader = new RecordReader(source, 'OffsetPageData')
  // Not kept, but a page without them is not the page that was asked for.
  reader.integer('start_id')
  reader.integer('per_page')
  return { lastId: reader.integer('last_id'), data: reader.list('data', item) }
}
