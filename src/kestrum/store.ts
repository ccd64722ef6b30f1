/** One store in memory: its committed records, and what the running transaction has written to it. */
import { compareValue } from './compare'
import { cooperate } from './cooperator'
import { findRecords } from './find'
import { Finder } from './finder'
import { generatePushChildName } from './push-id'
import { ImmutableKestrumRecord, type RecordKey } from './record'
import type { StoreRef } from './refs'
import type { KestrumTransaction } from './transaction'

type Records = Map<RecordKey, ImmutableKestrumRecord>

export class KestrumStore {
  readonly ref: StoreRef
  #lastIntKey = 0
  /** In the order of the keys, unless `#outOfOrder`; a new greatest key, the usual case, keeps the order. */
  #committed: Records = new Map()
  #greatestKey: RecordKey | undefined
  #outOfOrder = false
  #currentRecords: readonly ImmutableKestrumRecord[] | undefined
  #written: Records | undefined

  constructor(ref: StoreRef) {
    this.ref = ref
  }

  /** The committed records in the order of their keys: a list that later commits leave as it is. */
  get currentRecords(): readonly ImmutableKestrumRecord[] {
    if (!this.#currentRecords) {
      this.#currentRecords = [...this.#committed.values()]
      if (this.#outOfOrder) {
        const sorted = [...this.#committed.values()].sort(byKey)
        this.#committed = new Map(sorted.map(record => [record.key, record]))
        this.#greatestKey = sorted.at(-1)?.key
        this.#outOfOrder = false
        this.#currentRecords = sorted
      }
    }
    return this.#currentRecords
  }

  /** Makes a record the committed state of its key; tells whether it replaces an earlier one. */
  setCommitted(record: ImmutableKestrumRecord): boolean {
    const { key } = record
    const replaces = this.#committed.has(key)
    this.#noteKey(key)
    this.#currentRecords = undefined
    if (record.deleted) {
      this.#committed.delete(key)
    } else {
      this.#committed.set(key, record)
      if (!replaces) {
        if (this.#greatestKey === undefined || compareValue(this.#greatestKey, key) < 0)
          this.#greatestKey = key
        else this.#outOfOrder = true
      }
    }
    return replaces
  }

  /** Hands over what the ending transaction has written, in the order of each key's first write. */
  takeWritten(): ImmutableKestrumRecord[] {
    const written = [...(this.#written?.values() ?? [])]
    this.#written = undefined
    return written
  }

  /** Without a transaction, the committed record. */
  txnGetImmutableRecord(
    transaction: KestrumTransaction | undefined,
    key: RecordKey,
  ): ImmutableKestrumRecord | undefined {
    transaction?.check()
    const record = (transaction && this.#written?.get(key)) ?? this.#committed.get(key)
    return record?.deleted ? undefined : record
  }

  async txnPut(
    transaction: KestrumTransaction,
    value: unknown,
    key: RecordKey,
  ): Promise<ImmutableKestrumRecord> {
    const record = new ImmutableKestrumRecord(this.ref, key, value)
    this.#write(transaction, record)
    const pause = cooperate()
    if (pause) await pause
    return record
  }

  async txnAdd(transaction: KestrumTransaction, value: unknown, textKey: boolean): Promise<RecordKey> {
    const key = this.#freeKey(transaction, textKey)
    await this.txnPut(transaction, value, key)
    return key
  }

  /** Tells whether there was such a record. */
  async txnDelete(transaction: KestrumTransaction, key: RecordKey): Promise<boolean> {
    const record = this.txnGetImmutableRecord(transaction, key)
    if (record) this.#write(transaction, record.asDeleted())
    return record !== undefined
  }

  /** Deletes every record and gives their number. */
  async txnClear(transaction: KestrumTransaction): Promise<number> {
    const records = await this.txnFindRecords(transaction, new Finder())
    for (const record of records) {
      this.#write(transaction, record.asDeleted())
      const pause = cooperate()
      if (pause) await pause
    }
    return records.length
  }

  async txnFindRecords(
    transaction: KestrumTransaction | undefined,
    finder: Finder,
  ): Promise<ImmutableKestrumRecord[]> {
    transaction?.check()
    if (!transaction || !this.#written) return findRecords(this.currentRecords, finder)
    const visible = new Map(this.currentRecords.map(record => [record.key, record]))
    for (const [key, record] of this.#written) visible.set(key, record)
    const live = [...visible.values()].filter(record => !record.deleted)
    return findRecords(live.sort(byKey), finder)
  }

  toString(): string {
    return this.ref.name
  }

  #write(transaction: KestrumTransaction, record: ImmutableKestrumRecord): void {
    transaction.check()
    this.#noteKey(record.key)
    this.#written ??= new Map()
    this.#written.set(record.key, record)
  }

  /** Keys of deleted records count too, so that they are not given again. */
  #noteKey(key: RecordKey): void {
    if (typeof key === 'number' && key > this.#lastIntKey) this.#lastIntKey = key
  }

  #freeKey(transaction: KestrumTransaction, textKey: boolean): RecordKey {
    for (;;) {
      const key = textKey ? generatePushChildName() : ++this.#lastIntKey
      if (!this.txnGetImmutableRecord(transaction, key)) return key
    }
  }
}

function byKey(a: ImmutableKestrumRecord, b: ImmutableKestrumRecord): number {
  return compareValue(a.key, b.key)
}
