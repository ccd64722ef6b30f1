/** Names of stores and records, and the stored record itself. */
import { FieldPath } from './field-path'
import type { RecordRef, StoreRef } from './refs'
import { immutableValueOrNull } from './values'

export type RecordKey = number | string

export const MAIN_STORE = '_main'

/** What a caller sees of a record. Values are read-only. */
export interface RecordSnapshot<K extends RecordKey = RecordKey, V = unknown> {
  readonly ref: RecordRef<K, V>
  readonly key: K
  readonly value: V
  /** The value without the protection of `value`: for readers in a hurry, who must never change it. */
  readonly rawValue: V
  /** The value at a field path such as "Usn" or "place.city"; null where there is none. */
  getValue(field: string): unknown
}

/** One written state of a record; a deletion is a record too, without a value. It never changes. */
export class ImmutableKestrumRecord implements RecordSnapshot {
  readonly store: StoreRef<RecordKey, unknown>
  readonly key: RecordKey
  readonly deleted: boolean
  readonly rawValue: unknown
  #view: unknown

  constructor(store: StoreRef<RecordKey, unknown>, key: RecordKey, rawValue: unknown, deleted = false) {
    this.store = store
    this.key = key
    this.rawValue = rawValue
    this.deleted = deleted
  }

  get ref(): RecordRef<RecordKey, unknown> {
    return this.store.record(this.key)
  }

  get value(): unknown {
    this.#view ??= immutableValueOrNull(this.rawValue)
    return this.#view
  }

  getValue(field: string): unknown {
    return immutableValueOrNull(new FieldPath(field).read(this))
  }

  asDeleted(): ImmutableKestrumRecord {
    return new ImmutableKestrumRecord(this.store, this.key, undefined, true)
  }

  toString(): string {
    return `${this.ref} ${this.deleted ? 'deleted' : JSON.stringify(this.rawValue)}`
  }
}
