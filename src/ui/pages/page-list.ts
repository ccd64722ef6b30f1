/** A list that grows page by page, wherever its pages come from. */
import { Store } from '../../base'

/** What every kind of page has; `PagedData` and `OffsetPageData` of the AI server fit. */
export interface ListPage<T> {
  readonly data: readonly T[]
  /** Of numbered pages: the number of the last one, when it is known. */
  readonly lastPage?: number | undefined
  /** Of pages that continue after an id: that id. */
  readonly lastId?: number | undefined
}

/** Which page is wanted, told in both ways. */
export interface PageRequest {
  /** Counts from 1. */
  readonly page: number
  /** The `lastId` of the page before; 0 for the first one. */
  readonly startId: number
  /** The user has pulled the list down: no kept answer will do. */
  readonly forceRefresh: boolean
}

export type LoadPage<T> = (request: PageRequest) => Promise<ListPage<T>>

export interface PageListOptions<T> {
  /** Tells entries apart: as lists change, the same one can come with two pages. */
  readonly idOf: (entry: T) => unknown
  /** No further page once the list is so long. */
  readonly limit?: number
}

export interface PageListState<T> {
  /** Nothing until the first page has come. */
  readonly entries: readonly T[] | undefined
  readonly isLoading: boolean
  readonly hasMore: boolean
  /** Of the newest request. What is there stays. */
  readonly failure: unknown
}

const FIRST: PageRequest = { page: 1, startId: 0, forceRefresh: false }

export class PageList<T> extends Store<PageListState<T>> {
  readonly #load: LoadPage<T>
  readonly #options: PageListOptions<T>
  #next = FIRST
  #failed = FIRST
  /** The longest page so far. */
  #pageLength = 1
  /** Only the newest request may answer. */
  #turn = 0

  constructor(load: LoadPage<T>, options: PageListOptions<T>) {
    super({ entries: undefined, isLoading: false, hasMore: true, failure: undefined })
    this.#load = load
    this.#options = options
  }

  /** Loads the next page, unless one is on its way or all are there. */
  more = async (): Promise<void> => {
    if (!this.state.isLoading && this.state.hasMore) await this.#ask(this.#next)
  }

  /** Starts anew, past all caches. The entries stay until the first page has come. */
  refresh = (): Promise<void> => this.#ask({ ...FIRST, forceRefresh: true })

  /** Asks once more for the page that failed. */
  retry = (): Promise<void> => this.#ask(this.#failed)

  /**
   * Takes out an entry that has been deleted on the server. There all later ones have moved up, the first of the next
   * page into a page that has been read: that one is read again. Of lists that continue after an id, nothing is.
   */
  remove = (id: unknown): void => {
    const { entries } = this.state
    if (!entries) return
    const left = entries.filter(entry => this.#options.idOf(entry) !== id)
    if (left.length === entries.length) return
    const page = Math.min(this.#next.page, Math.floor(left.length / this.#pageLength) + 1)
    // A page that is on its way was asked for before the others moved.
    if (this.state.isLoading) this.#turn++
    this.#next = { ...this.#next, page }
    this.emit({ ...this.state, entries: left, isLoading: false })
  }

  /** Drops the answer that is on its way. */
  cancel(): void {
    this.#turn++
    this.emit({ ...this.state, isLoading: false })
  }

  async #ask(request: PageRequest): Promise<void> {
    const own = ++this.#turn
    this.emit({ ...this.state, isLoading: true, failure: undefined })
    try {
      const page = await this.#load(request)
      if (own === this.#turn) this.#take(page, request)
    } catch (failure) {
      if (own !== this.#turn) return
      this.#failed = request
      this.emit({ ...this.state, isLoading: false, failure })
    }
  }

  #take(page: ListPage<T>, request: PageRequest): void {
    const { idOf, limit = Number.POSITIVE_INFINITY } = this.#options
    const entries = new Map<unknown, T>()
    const isFirst = request.page === 1 && request.startId === 0
    const before = isFirst ? [] : (this.state.entries ?? [])
    for (const entry of [...before, ...page.data])
      if (!entries.has(idOf(entry))) entries.set(idOf(entry), entry)
    this.#pageLength = Math.max(this.#pageLength, page.data.length)
    this.#next = { ...request, page: request.page + 1, startId: page.lastId ?? 0 }
    this.emit({
      entries: [...entries.values()],
      isLoading: false,
      hasMore: !isLast(page, request) && entries.size < limit,
      failure: undefined,
    })
  }
}

function isLast({ data, lastPage, lastId }: ListPage<unknown>, { page, startId }: PageRequest): boolean {
  if (data.length === 0 || (lastPage !== undefined && page >= lastPage)) return true
  // An id that leads nowhere new would bring the same entries for ever.
  return lastId !== undefined && (lastId === startId || lastId === 0)
}
