/** The one worker that owns all files of the application: plain files and SQLite databases. */
import { expose, transfer } from 'comlink'
import { logToConsole } from '../logger'
import type { SqlResult, SqlRow, SqlStatement, SqlValue } from '../sql'
import type { DatabaseContent, OpfsDatabases } from './opfs-databases'
import {
  ignoreMissing,
  isHeld,
  type OpfsFileHandle,
  OpfsFiles,
  OWNER,
  patiently,
  type SyncAccessHandle,
} from './opfs-files'

export type OpenAnswer = 'open' | 'taken'

class StorageWorker {
  #files: OpfsFiles | undefined
  #databases: Promise<OpfsDatabases> | undefined
  #ownership: Promise<SyncAccessHandle> | undefined

  /**
   * Takes the storage for this window, or tells that another window has it. The databases are those of an earlier worker
   * whose files are gone.
   */
  async open(databases?: readonly DatabaseContent[]): Promise<OpenAnswer> {
    this.#ownership ??= databases ? takeCleared() : takeOwnership()
    // SQLite is the larger part: it loads meanwhile. The first call that needs it tells when that failed.
    this.#loadDatabases().catch(() => undefined)
    try {
      await this.#ownership
    } catch (error) {
      if (isHeld(error)) return 'taken'
      throw error
    }
    this.#files = await OpfsFiles.open(await navigator.storage.getDirectory())
    for (const database of databases ?? []) await (await this.#loadDatabases()).restore(database)
    return 'open'
  }

  get files(): OpfsFiles {
    if (!this.#files) throw new Error('The storage has not been opened.')
    return this.#files
  }

  async read(path: string): Promise<Uint8Array> {
    const bytes = await this.files.read(path)
    return transfer(bytes, [bytes.buffer])
  }

  async databaseContents(): Promise<DatabaseContent[]> {
    return (await this.#databases)?.contents() ?? []
  }

  async openDatabase(name: string): Promise<void> {
    const databases = await this.#loadDatabases()
    databases.open(name)
  }

  async run(name: string, sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return (await this.#loadDatabases()).run(name, sql, values)
  }

  async erase(name: string, sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return (await this.#loadDatabases()).erase(name, sql, values)
  }

  async all(name: string, sql: string, values?: readonly SqlValue[]): Promise<SqlRow[]> {
    return (await this.#loadDatabases()).all(name, sql, values)
  }

  async batch(name: string, statements: readonly SqlStatement[]): Promise<void> {
    return (await this.#loadDatabases()).batch(name, statements)
  }

  async closeDatabase(name: string): Promise<void> {
    return (await this.#loadDatabases()).close(name)
  }

  async deleteDatabase(name: string): Promise<void> {
    return (await this.#loadDatabases()).delete(name)
  }

  /** A failed load is forgotten, so that the next call tries again and tells its own caller. */
  #loadDatabases(): Promise<OpfsDatabases> {
    this.#databases ??= import('./opfs-databases')
      .then(module => module.OpfsDatabases.open(this.#ownership))
      .catch(error => {
        this.#databases = undefined
        throw error
      })
    return this.#databases
  }
}

async function takeOwnership(): Promise<SyncAccessHandle> {
  const root = await navigator.storage.getDirectory()
  const owner = (await root.getFileHandle(OWNER, { create: true })) as OpfsFileHandle
  return patiently(() => owner.createSyncAccessHandle())
}

/** Browsers go on listing files that they have deleted, and fail to write over them. */
async function takeCleared(): Promise<SyncAccessHandle> {
  const owner = await takeOwnership()
  const root = await navigator.storage.getDirectory()
  for await (const name of root.keys()) {
    if (name !== OWNER) await ignoreMissing(root.removeEntry(name, { recursive: true }))
  }
  return owner
}

export type { StorageWorker }

logToConsole()
expose(new StorageWorker())
