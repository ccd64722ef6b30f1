/** A running transaction: whoever holds it can write through it until it ends. */
import type { KestrumDatabase } from './database'
import { StateError } from './errors'
import type { StoreRef } from './refs'
import type { KestrumStore } from './store'

export type TransactionAction<T> = (transaction: KestrumTransaction) => T | Promise<T>

/** What an operation works on: a database (a write is then a transaction of its own), or a running transaction. */
export interface DatabaseClient {
  readonly database: KestrumDatabase
  /** The transaction whose writes a read sees before they are committed. */
  readonly openTransaction: KestrumTransaction | undefined
  inTransaction<T>(action: TransactionAction<T>): Promise<T>
}

export class KestrumTransaction implements DatabaseClient {
  readonly database: KestrumDatabase
  readonly id: number
  completed = false

  constructor(database: KestrumDatabase, id: number) {
    this.database = database
    this.id = id
  }

  get openTransaction(): this {
    return this
  }

  /** Runs the action as a part of this transaction. */
  async inTransaction<T>(action: TransactionAction<T>): Promise<T> {
    this.check()
    return action(this)
  }

  store(ref: StoreRef): KestrumStore {
    return this.database.getKestrumStore(ref)
  }

  check(): void {
    if (this.completed) {
      throw new StateError(
        'The transaction is no longer active. Make sure you (a)wait all pending operations in your transaction block',
      )
    }
  }

  toString(): string {
    return `txn ${this.id}${this.completed ? ' completed' : ''}`
  }
}
