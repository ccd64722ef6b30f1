/** Live queries: each keeps its result, and every commit is applied to it without running the query again. */
import { Lock, logger } from '../base'
import { StateError } from './errors'
import { findRecords, sortRecords } from './find'
import type { Finder } from './finder'
import type { ImmutableKestrumRecord, RecordKey, RecordSnapshot } from './record'
import { SortedRecords } from './sorted-records'

type Snapshots = readonly RecordSnapshot[]
type Stop = () => void
type StartStream<T> = (onData: (data: T) => void, onError: (error: unknown) => void) => Stop

/** Delivers to one listener, and does nothing before there is one. */
export class SnapshotStream<T> {
  readonly #start: StartStream<T>
  #listened = false

  constructor(start: StartStream<T>) {
    this.#start = start
  }

  /** A stream of what has to be opened first; a listener who leaves before that hears nothing. */
  static later<T>(open: () => Promise<SnapshotStream<T>>): SnapshotStream<T> {
    return new SnapshotStream((onData, onError) => {
      let stop: Stop | undefined
      let isOver = false
      open().then(stream => {
        if (!isOver) stop = stream.listen(onData, onError)
      }, onError)
      return () => {
        isOver = true
        stop?.()
      }
    })
  }

  /** Calls `onData` with each result until the returned function is called. */
  listen(onData: (data: T) => void, onError: (error: unknown) => void = reportUnheard): Stop {
    if (this.#listened) throw new StateError('This stream has already been listened to.')
    this.#listened = true
    return this.#start(onData, onError)
  }

  /** The first result; the stream then ends. */
  first(): Promise<T> {
    return new Promise((resolve, reject) => {
      const stop = this.listen(
        data => {
          stop()
          resolve(data)
        },
        error => {
          stop()
          reject(error)
        },
      )
    })
  }

  map<U>(convert: (data: T) => U): SnapshotStream<U> {
    return new SnapshotStream((onData, onError) => this.listen(data => onData(convert(data)), onError))
  }
}

function reportUnheard(error: unknown): void {
  logger.error('A live query failed', error)
}

interface Listener {
  readonly onData: (data: Snapshots) => void
  readonly onError: (error: unknown) => void
  /** Not before all commits have been applied that were made until it came. */
  isReady: boolean
}

/** All live queries of a database, and the commits that they have not yet been told of. */
export class DatabaseListener {
  readonly #queries = new Map<string, Set<LiveQuery>>()
  readonly #changes = new Map<string, Map<RecordKey, ImmutableKestrumRecord>>()
  readonly #lock = new Lock()

  /** `records` are those of the store at this moment. Whoever watches with the same finder shares the result. */
  watch(store: string, finder: Finder, records: () => Snapshots): SnapshotStream<Snapshots> {
    return new SnapshotStream((onData, onError) => {
      const queries = this.#queries.get(store) ?? new Set()
      this.#queries.set(store, queries)
      const known = [...queries].find(query => query.started && query.finder === finder)
      const query = known ?? new LiveQuery(finder)
      const listener: Listener = { onData, onError, isReady: !known }
      query.listeners.add(listener)
      queries.add(query)
      const first = known
        ? this.notify().then(() => known.join(listener))
        : query.start(records() as readonly ImmutableKestrumRecord[])
      first.catch(error => {
        if (query.listeners.has(listener)) onError(error)
      })
      return () => {
        query.listeners.delete(listener)
        if (query.listeners.size === 0) queries.delete(query)
        if (queries.size === 0 && this.#queries.get(store) === queries) this.#queries.delete(store)
      }
    })
  }

  addChange(record: ImmutableKestrumRecord): void {
    const store = record.store.name
    if (!this.#queries.has(store)) return
    const changes = this.#changes.get(store) ?? new Map()
    this.#changes.set(store, changes.set(record.key, record))
  }

  /** Brings every live query up to date; the changes of one store reach its queries in the order of the commits. */
  notify(): Promise<void> {
    return this.#lock.run(async () => {
      for (const [store, changes] of this.#changes) {
        this.#changes.delete(store)
        const records = [...changes.values()]
        for (const query of [...(this.#queries.get(store) ?? [])]) {
          const updated = query.update(records).catch(reportUnheard)
          // A query that is still at its first result must not hold up the others.
          if (query.started) await updated
        }
      }
    })
  }
}

/** More changes than this in one commit are sorted in together instead of one by one. */
const FEW_CHANGES = 256

class LiveQuery {
  started = false
  readonly finder: Finder
  readonly listeners = new Set<Listener>()
  readonly #lock = new Lock()
  /** Every matching record; the limit is applied when results are delivered. */
  readonly #byKey = new Map<RecordKey, ImmutableKestrumRecord>()
  #sorted: SortedRecords
  #result: Snapshots = []

  constructor(finder: Finder) {
    this.finder = finder
    this.#sorted = new SortedRecords([], finder)
  }

  start(records: readonly ImmutableKestrumRecord[]): Promise<void> {
    return this.#lock.run(async () => {
      const found = await findRecords(records, this.finder.withoutLimit())
      for (const record of found) this.#byKey.set(record.key, record)
      this.#sorted = new SortedRecords(found, this.finder)
      this.started = true
      this.#deliver()
    })
  }

  /** Gives a new listener the present result. */
  join(listener: Listener): void {
    listener.isReady = true
    this.#tell(listener)
  }

  update(changes: readonly ImmutableKestrumRecord[]): Promise<void> {
    return this.#lock.run(async () => {
      if (this.listeners.size === 0 || !this.started) return
      const changed = changes.filter(record => this.#byKey.has(record.key) || this.#matches(record))
      if (changed.length === 0) return
      const few = changed.length <= FEW_CHANGES
      for (const record of changed) {
        const before = this.#byKey.get(record.key)
        const matches = this.#matches(record)
        if (matches) this.#byKey.set(record.key, record)
        else this.#byKey.delete(record.key)
        if (few && before) this.#sorted.delete(before)
        if (few && matches) this.#sorted.add(record)
      }
      if (!few) {
        const sorted = await sortRecords([...this.#byKey.values()], this.finder.withoutLimit())
        this.#sorted = new SortedRecords(sorted, this.finder)
      }
      this.#deliver()
    })
  }

  #matches(record: ImmutableKestrumRecord): boolean {
    return !record.deleted && this.finder.matches(record)
  }

  #deliver(): void {
    this.#result = this.#sorted.first(this.finder.limit)
    for (const listener of this.listeners) if (listener.isReady) this.#tell(listener)
  }

  #tell(listener: Listener): void {
    const result = this.#result
    queueMicrotask(() => {
      if (!this.listeners.has(listener)) return
      try {
        listener.onData(result)
      } catch (error) {
        // Whoever waits for the first result would wait forever.
        listener.onError(error)
      }
    })
  }
}
