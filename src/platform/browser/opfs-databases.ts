/** The SQLite databases of the storage worker, kept in a pool of files on the origin private file system. */
import initSqlite, { type Database, type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { logger } from '../logger'
import type { SqlResult, SqlRow, SqlStatement, SqlValue } from '../sql'
import { queryRows, runBatch, runStatement } from '../sqlite'
import { patiently } from './opfs-files'

/** Files for two databases and their journals. */
const POOL_SIZE = 4

export interface DatabaseContent {
  readonly name: string
  readonly bytes: Uint8Array
}

export class OpfsDatabases {
  readonly #sqlite: Sqlite3Static
  readonly #pool: SAHPoolUtil
  readonly #open = new Map<string, Database>()

  constructor(sqlite: Sqlite3Static, pool: SAHPoolUtil) {
    this.#sqlite = sqlite
    this.#pool = pool
  }

  /** Loads SQLite at once, and opens its pool of files as soon as this window owns them. */
  static async open(ownership: Promise<unknown> | undefined): Promise<OpfsDatabases> {
    const sqlite = await initSqlite()
    await ownership
    const options = {
      name: 'databases',
      directory: '.databases',
      initialCapacity: POOL_SIZE,
      // Without this, a pool whose files are still held by a page that is going would be deleted.
      preserveOnInitFailure: true,
      forceReinitIfPreviouslyFailed: true,
    }
    const install = () => withoutTrialFile(() => sqlite.installOpfsSAHPoolVfs(options))
    const pool = await patiently(install)
    // A first start that was ended meanwhile, or a full device, may have left fewer.
    await pool.reserveMinimumCapacity(POOL_SIZE)
    return new OpfsDatabases(sqlite, pool)
  }

  /** What the open databases hold. It can be read when their files have been deleted, except in private windows. */
  contents(): DatabaseContent[] {
    return [...this.#open].map(([name, database]) => {
      const found = database.selectValue('PRAGMA quick_check')
      if (found !== 'ok') throw new Error(`"${name}" cannot be read any more: ${found}`)
      return { name, bytes: this.#sqlite.capi.sqlite3_js_db_export(database) }
    })
  }

  async restore({ name, bytes }: DatabaseContent): Promise<void> {
    await this.#pool.importDb(`/${name}`, bytes)
    this.open(name)
  }

  open(name: string): void {
    if (this.#open.has(name)) return
    const database = new this.#pool.OpfsSAHPoolDb(`/${name}`)
    // One process owns the file, so the locks and the journal's file can stay from one transaction to the next.
    // What is deleted is gone from the bytes of the file, too.
    database.exec(`
      PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = TRUNCATE; PRAGMA synchronous = FULL;
      PRAGMA secure_delete = ON; PRAGMA temp_store = MEMORY
    `)
    this.#open.set(name, database)
  }

  run(name: string, sql: string, values?: readonly SqlValue[]): SqlResult {
    return runStatement(this.#sqlite, this.#database(name), sql, values)
  }

  erase(name: string, sql: string, values?: readonly SqlValue[]): SqlResult {
    try {
      return this.run(name, sql, values)
    } catch (error) {
      logger.warn('Without room for a journal, memory keeps it', error)
      this.run(name, 'PRAGMA journal_mode = MEMORY')
      try {
        return this.run(name, sql, values)
      } finally {
        this.run(name, 'PRAGMA journal_mode = TRUNCATE')
      }
    }
  }

  all(name: string, sql: string, values?: readonly SqlValue[]): SqlRow[] {
    return queryRows(this.#database(name), sql, values)
  }

  batch(name: string, statements: readonly SqlStatement[]): void {
    runBatch(this.#database(name), statements)
  }

  close(name: string): void {
    this.#open.get(name)?.close()
    this.#open.delete(name)
  }

  delete(name: string): void {
    this.close(name)
    this.#pool.unlink(`/${name}`)
  }

  #database(name: string): Database {
    const database = this.#open.get(name)
    if (!database) throw new Error(`The database "${name}" is closed.`)
    return database
  }
}

/** SQLite makes and removes such a file at each opening, to see whether files are written at once. */
const TRIAL_FILE = '.opfs-sahpool-sync-check-'

/** All browsers that come into question pass that trial, but on a full device it would keep SQLite from opening. */
async function withoutTrialFile<T>(action: () => Promise<T>): Promise<T> {
  const directory = FileSystemDirectoryHandle.prototype
  const { getFileHandle, removeEntry } = directory
  const file = { createSyncAccessHandle: async () => ({ close: () => undefined }) }
  Object.assign(directory, {
    getFileHandle(this: FileSystemDirectoryHandle, name: string, options?: FileSystemGetFileOptions) {
      return name.startsWith(TRIAL_FILE) ? Promise.resolve(file) : getFileHandle.call(this, name, options)
    },
    removeEntry(this: FileSystemDirectoryHandle, name: string, options?: FileSystemRemoveOptions) {
      return name.startsWith(TRIAL_FILE) ? Promise.resolve() : removeEntry.call(this, name, options)
    },
  })
  try {
    return await action()
  } finally {
    Object.assign(directory, { getFileHandle, removeEntry })
  }
}
