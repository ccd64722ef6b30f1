/** An open database: all records in memory, transactions one after another, and their lines in the file. */
import { Lock, logger } from '../base'
import { cooperate } from './cooperator'
import { DatabaseException } from './errors'
import { isMeta, type Meta, metaLine, metaOf, readLine, recordLine } from './line-format'
import { DatabaseListener, type SnapshotStream } from './live-query'
import { ImmutableKestrumRecord, type RecordSnapshot } from './record'
import { type KestrumQueryRef, mainStoreRef, StoreRef } from './refs'
import type { FsDatabaseStorage } from './storage'
import { KestrumStore } from './store'
import { type DatabaseClient, KestrumTransaction, type TransactionAction } from './transaction'

export interface DatabaseOpenOptions {
  /** The version that the application wants. */
  readonly version: number
  /** Called when the file has another version; what it writes takes effect together with the new version. */
  readonly onVersionChanged?: (
    database: KestrumDatabase,
    oldVersion: number,
    newVersion: number,
  ) => void | Promise<void>
  /** What to do about the file; by default it is made when missing, and opens whatever it holds. */
  readonly mode?: DatabaseMode
}

export type DatabaseMode = 'neverFails' | 'create' | 'existing' | 'empty' | 'readOnly'

export interface DatabaseExportStat {
  lineCount: number
  /** Lines that later lines have replaced. */
  obsoleteLineCount: number
  compactCount: number
}

/** What a transaction has changed. */
interface Commit {
  readonly records: readonly ImmutableKestrumRecord[]
  /** How many records had an earlier state, whose line is now obsolete. */
  readonly obsolete: number
}

/** A disk without room for a second file still has none at the next write, and each attempt fills it up. */
const LINES_BEFORE_RETRY = 100

export class KestrumDatabase implements DatabaseClient {
  readonly exportStat: DatabaseExportStat = { lineCount: 0, obsoleteLineCount: 0, compactCount: 0 }
  /** Set while `onVersionChanged` runs: its writes then belong to the transaction of the version change. */
  openTransaction: KestrumTransaction | undefined
  readonly #storage: FsDatabaseStorage
  readonly #stores = new Map<string, KestrumStore>()
  readonly #listener = new DatabaseListener()
  readonly #transactionLock = new Lock()
  /** Every change of the file waits here, in the order of the commits. */
  readonly #fileLock = new Lock()
  #meta: Meta = metaOf(0)
  #closed = false
  #transactionCount = 0
  /** The commits that wait for the file; all of them go with the next append. */
  #nextWrite: { readonly commits: Commit[]; readonly written: Promise<void> } | undefined
  /** After a failed write the file lacks lines that memory has, and may end in half a line. */
  #fileIsBehind = false
  /** The number of lines from which on a compaction is tried. */
  #compactFrom = 0

  constructor(storage: FsDatabaseStorage) {
    this.#storage = storage
    this.getKestrumStore(mainStoreRef)
  }

  get database(): this {
    return this
  }

  get path(): string {
    return this.#storage.path
  }

  get version(): number {
    return this.#meta.version
  }

  get stores(): readonly KestrumStore[] {
    return [...this.#stores.values()]
  }

  async open(options: DatabaseOpenOptions): Promise<this> {
    try {
      await this.#fileLock.run(() => this.#open(options))
      return this
    } catch (error) {
      this.#closed = true
      throw error
    }
  }

  /** The store of that name, made when there is none yet. */
  getKestrumStore(ref: StoreRef): KestrumStore {
    if (this.#closed) throw DatabaseException.closed()
    let store = this.#stores.get(ref.name)
    if (!store) {
      store = new KestrumStore(ref)
      this.#stores.set(ref.name, store)
    }
    return store
  }

  /**
   * Runs the action as one transaction: all of its writes take effect, or none. Completes when they are in the
   * file. When the file cannot be written the result fails with the file's error; memory keeps the change, and the
   * next write brings the whole file up to date. The action must write through its transaction: a write through
   * the database would wait for this transaction to end.
   */
  async transaction<T>(action: TransactionAction<T>): Promise<T> {
    if (this.openTransaction) return action(this.openTransaction)
    const { result, written } = await this.#transactionLock.run(async () => {
      const { result, commit } = await this.#commit(action)
      return { result, written: commit.records.length > 0 ? this.#write(commit) : undefined }
    })
    this.#listener.notify().catch(error => logger.error('A live query could not be updated', error))
    await written
    return result
  }

  inTransaction<T>(action: TransactionAction<T>): Promise<T> {
    return this.transaction(action)
  }

  /** Deletes every record, from the bytes of the file, too. This needs no room on the disk. */
  async clear(): Promise<void> {
    const { written } = await this.#transactionLock.run(async () => {
      await this.#commit(async transaction => {
        for (const store of this.stores) await store.txnClear(transaction)
      })
      this.#nextWrite?.commits.splice(0)
      // What is committed from now on is written after the clearing.
      this.#nextWrite = undefined
      return { written: this.#fileLock.run(() => this.#clearFile()) }
    })
    this.#listener.notify().catch(error => logger.error('A live query could not be updated', error))
    await written
  }

  /** Writes everything that is in memory again: the file has been deleted meanwhile, and may have come back without it. */
  mend(): Promise<void> {
    return this.#fileLock.run(() => this.#compact())
  }

  /** Completes when the file has taken, or refused, everything that was asked for so far. */
  async flush(): Promise<void> {
    await this.#transactionLock.run(() => undefined)
    await this.#fileLock.run(() => undefined)
  }

  watch(query: KestrumQueryRef): SnapshotStream<readonly RecordSnapshot[]> {
    const store = this.getKestrumStore(query.store)
    return this.#listener.watch(query.store.name, query.finder, () => store.currentRecords)
  }

  toJson(): unknown {
    const stores = this.stores.map(store => ({ name: store.ref.name, count: store.currentRecords.length }))
    return { path: this.path, version: this.version, stores, exportStat: this.exportStat }
  }

  async #open({ version, onVersionChanged, mode = 'neverFails' }: DatabaseOpenOptions): Promise<void> {
    if ((mode === 'existing' || mode === 'readOnly') && !(await this.#storage.exists())) {
      throw DatabaseException.notFound(this.path)
    }
    if (mode === 'empty') await this.#storage.delete()
    const isNew = !(await this.#storage.exists())
    await this.#storage.findOrCreate()

    const { meta, damaged } = await this.#import()
    if (meta) this.#meta = meta
    const tidy = mode !== 'readOnly' && (damaged || this.#hasManyObsoleteLines())
    if (tidy && meta) await this.#compactAtOpen(damaged)
    // A full disk, say, is no reason to keep a file from the user of which only the first line was damaged.
    const mustWrite = isNew || meta !== undefined
    if (this.version !== version) await this.#changeVersion(version, onVersionChanged, mustWrite)
    // Without a readable meta line the version is only known now.
    if (tidy && !meta) await this.#compactAtOpen(damaged)
  }

  /** Reads the file into memory. Lines that cannot be read are passed over, wherever they stand. */
  async #import(): Promise<{ meta: Meta | undefined; damaged: boolean }> {
    let meta: Meta | undefined
    let damaged = false
    const stores = new Map<string, KestrumStore>()
    for await (const lines of this.#storage.readLines()) {
      for (const line of lines) {
        const read = readLine(line)
        damaged ||= read.damaged
        this.exportStat.lineCount += 1
        for (const row of read.rows) {
          if (isMeta(row)) {
            meta = row
            continue
          }
          damaged ||= !meta
          let store = stores.get(row.store)
          if (!store) {
            store = this.getKestrumStore(new StoreRef(row.store, mainStoreRef.types))
            stores.set(row.store, store)
          }
          const replaces = store.setCommitted(
            new ImmutableKestrumRecord(store.ref, row.key, row.value, row.deleted),
          )
          if (replaces) this.exportStat.obsoleteLineCount += 1
        }
        const pause = cooperate()
        if (pause) await pause
      }
    }
    return { meta, damaged }
  }

  /** The records are all in memory: a full disk, say, is no reason to keep them from the user. */
  async #compactAtOpen(damaged: boolean): Promise<void> {
    try {
      await this.#compact()
    } catch (error) {
      this.#fileIsBehind = damaged
      logger.warn(`${this.path} could not be compacted`, error)
    }
  }

  async #changeVersion(
    version: number,
    onVersionChanged: DatabaseOpenOptions['onVersionChanged'],
    mustWrite: boolean,
  ): Promise<void> {
    const { commit } = await this.#commit(async transaction => {
      this.openTransaction = transaction
      try {
        await onVersionChanged?.(this, this.version, version)
      } finally {
        this.openTransaction = undefined
      }
    })
    this.#meta = metaOf(version)
    try {
      await this.#append([metaLine(this.#meta)], commit)
    } catch (error) {
      if (mustWrite) throw error
      this.#fileIsBehind = true
      logger.warn(`${this.path} could not be mended`, error)
    }
  }

  async #commit<T>(action: TransactionAction<T>): Promise<{ result: T; commit: Commit }> {
    const transaction = new KestrumTransaction(this, ++this.#transactionCount)
    try {
      const result = await action(transaction)
      return { result, commit: this.#commitInMemory() }
    } finally {
      transaction.completed = true
      for (const store of this.#stores.values()) store.takeWritten()
    }
  }

  #commitInMemory(): Commit {
    const records = this.stores.flatMap(store => store.takeWritten())
    let obsolete = 0
    for (const record of records) {
      if (this.getKestrumStore(record.store).setCommitted(record)) obsolete += 1
      this.#listener.addChange(record)
    }
    return { records, obsolete }
  }

  /** Commits that arrive while the file is busy share the next append, and its outcome. */
  #write(commit: Commit): Promise<void> {
    if (!this.#nextWrite) {
      const commits: Commit[] = []
      const written = this.#fileLock.run(() => {
        if (this.#nextWrite?.commits === commits) this.#nextWrite = undefined
        return this.#writeCommits(commits)
      })
      this.#nextWrite = { commits, written }
    }
    this.#nextWrite.commits.push(commit)
    return this.#nextWrite.written
  }

  async #writeCommits(commits: readonly Commit[]): Promise<void> {
    if (commits.length === 0) return
    if (this.#fileIsBehind || (await this.#isFileGone())) {
      await this.#compact()
      return
    }
    try {
      await this.#append([], ...commits)
    } catch (error) {
      this.#fileIsBehind = true
      throw error
    }
    if (!this.#hasManyObsoleteLines()) return
    try {
      await this.#compact()
    } catch (error) {
      // The commits are safe already, so they do not fail with a compaction.
      logger.warn(`${this.path} could not be compacted`, error)
      this.#compactFrom = this.exportStat.lineCount + LINES_BEFORE_RETRY
    }
  }

  /** Browsers can clear a site's data while it is open; appends would then go into a deleted file. */
  async #isFileGone(): Promise<boolean> {
    return !(await this.#storage.exists())
  }

  async #clearFile(): Promise<void> {
    if (await this.#isFileGone()) return this.#compact()
    await this.#storage.overwrite(metaLine(this.#meta))
    Object.assign(this.exportStat, { lineCount: 1, obsoleteLineCount: 0 })
    this.#fileIsBehind = false
    this.#compactFrom = 0
  }

  async #append(lines: string[], ...commits: readonly Commit[]): Promise<void> {
    for (const { records } of commits) {
      for (const record of records) {
        lines.push(recordLine(record))
        const pause = cooperate()
        if (pause) await pause
      }
    }
    await this.#storage.appendLines(lines)
    this.exportStat.lineCount += lines.length
    for (const { obsolete } of commits) this.exportStat.obsoleteLineCount += obsolete
  }

  #hasManyObsoleteLines(): boolean {
    const { lineCount, obsoleteLineCount } = this.exportStat
    return obsoleteLineCount > 5 && obsoleteLineCount / lineCount > 0.2 && lineCount >= this.#compactFrom
  }

  /** Rewrites the file from memory: the meta line and every record once. */
  async #compact(): Promise<void> {
    // The lists of this moment: a transaction that commits meanwhile is in all of them or in none.
    const stores = this.stores.map(store => store.currentRecords)
    await this.#storage.replaceLines(linesOf(this.#meta, stores))
    this.exportStat.lineCount = stores.reduce((count, records) => count + records.length, 1)
    this.exportStat.obsoleteLineCount = 0
    this.exportStat.compactCount += 1
    this.#fileIsBehind = false
    this.#compactFrom = 0
  }
}

function* linesOf(meta: Meta, stores: readonly (readonly ImmutableKestrumRecord[])[]): Generator<string> {
  yield metaLine(meta)
  for (const records of stores) for (const record of records) yield recordLine(record)
}
