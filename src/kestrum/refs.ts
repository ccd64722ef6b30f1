/** How callers name stores and records, and everything that they can do with them. */
import type { KestrumDatabase } from './database'
import { InvalidArgumentError } from './errors'
import type { Finder } from './finder'
import type { SnapshotStream } from './live-query'
import { MAIN_STORE, type RecordKey, type RecordSnapshot } from './record'
import type { DatabaseClient } from './transaction'
import { isMap, type KestrumMap, sanitizeInputValue, typeName } from './values'

export interface StoreTypes {
  /** Decides what keys `add` makes: texts, or else whole numbers. */
  readonly key: 'integer' | 'text' | 'any'
  readonly value: 'map' | 'any'
}

export class StoreRef<K extends RecordKey = RecordKey, V = unknown> {
  readonly name: string
  readonly types: StoreTypes

  constructor(name: string, types: StoreTypes) {
    this.name = name
    this.types = types
  }

  record(key: K): RecordRef<K, V> {
    return new RecordRef(this, key)
  }

  /** Stores the value under a new key and gives that key. */
  async add(client: DatabaseClient, value: V): Promise<K> {
    const stored = this.sanitize(value)
    return client.inTransaction(
      transaction =>
        transaction.store(this).txnAdd(transaction, stored, this.types.key === 'text') as Promise<K>,
    )
  }

  /** Deletes every record and gives their number. */
  async delete(client: DatabaseClient): Promise<number> {
    return client.inTransaction(transaction => transaction.store(this).txnClear(transaction))
  }

  async findKeys(client: DatabaseClient, finder: Finder): Promise<K[]> {
    return (await this.findImmutableRecords(client, finder)).map(record => record.key as K)
  }

  async findImmutableRecords(client: DatabaseClient, finder: Finder): Promise<RecordSnapshot<K, V>[]> {
    const records = await client.database.getKestrumStore(this).txnFindRecords(client.openTransaction, finder)
    return records as RecordSnapshot[] as RecordSnapshot<K, V>[]
  }

  query(finder: Finder): KestrumQueryRef<K, V> {
    return new KestrumQueryRef(this, finder)
  }

  equals(other: unknown): boolean {
    return other instanceof StoreRef && other.name === this.name
  }

  toString(): string {
    return `Store(${this.name})`
  }

  /** The database's own copy of a value, or an error when this store does not take it. */
  sanitize(value: V): unknown {
    // A record line without a value could not be read again.
    if (value === null || value === undefined || (this.types.value === 'map' && !isMap(value))) {
      throw new InvalidArgumentError(`type ${typeName(value)} not supported by ${this}`, value)
    }
    return sanitizeInputValue(value)
  }
}

export class RecordRef<K extends RecordKey = RecordKey, V = unknown> {
  readonly store: StoreRef<K, V>
  readonly key: K

  constructor(store: StoreRef<K, V>, key: K) {
    if (typeof key !== 'string' && !Number.isSafeInteger(key)) {
      throw new InvalidArgumentError(`A record key is a text or a whole number, not ${String(key)}`, key)
    }
    this.store = store
    this.key = key
  }

  /** The stored value, read-only; nothing when there is no such record. */
  async get(client: DatabaseClient): Promise<V | undefined> {
    const store = client.database.getKestrumStore(this.store)
    return store.txnGetImmutableRecord(client.openTransaction, this.key)?.value as V | undefined
  }

  /** Replaces the whole value of the record, making the record when there is none. */
  async put(client: DatabaseClient, value: V): Promise<V> {
    const stored = this.store.sanitize(value)
    return client.inTransaction(async transaction => {
      const record = await transaction.store(this.store).txnPut(transaction, stored, this.key)
      return record.value as V
    })
  }

  /** Gives the key, or nothing when there was no such record. */
  async delete(client: DatabaseClient): Promise<K | undefined> {
    return client.inTransaction(async transaction => {
      const found = await transaction.store(this.store).txnDelete(transaction, this.key)
      return found ? this.key : undefined
    })
  }

  equals(other: unknown): boolean {
    return other instanceof RecordRef && other.key === this.key && other.store.equals(this.store)
  }

  toString(): string {
    return `Record(${this.store.name}, ${this.key})`
  }
}

export class KestrumQueryRef<K extends RecordKey = RecordKey, V = unknown> {
  readonly store: StoreRef<K, V>
  readonly finder: Finder

  constructor(store: StoreRef<K, V>, finder: Finder) {
    this.store = store
    this.finder = finder
  }

  /** The result now and after every commit that changes it, from the moment when someone listens. */
  onSnapshots(database: KestrumDatabase): SnapshotStream<readonly RecordSnapshot<K, V>[]> {
    return database.watch(this) as SnapshotStream<readonly RecordSnapshot<K, V>[]>
  }
}

/** Makes references to stores with one type of keys and values. */
export class StoreFactory<K extends RecordKey, V> {
  readonly #types: StoreTypes

  constructor(types: StoreTypes) {
    this.#types = types
  }

  store(name: string): StoreRef<K, V> {
    return new StoreRef(name, this.#types)
  }
}

export const intMapStoreFactory = new StoreFactory<number, KestrumMap>({ key: 'integer', value: 'map' })

export const mainStoreRef = new StoreRef(MAIN_STORE, { key: 'any', value: 'any' })
