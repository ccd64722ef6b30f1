/** The one worker that owns all files of the application: plain files and SQLite databases. */
import { expose, transfer } from 'comlink'
import type { SqlResult, SqlRow, SqlStatement, SqlValue } from '../sql'
import type { OpfsDatabases } from './opfs-databases'
import { isHeld, type OpfsFileHandle, OpfsFiles, patiently, type SyncAccessHandle } from './opfs-files'

export type OpenAnswer = 'open' | 'taken'

class StorageWorker {
  #files: OpfsFiles | undefined
  #databases: Promise<OpfsDatabases> | undefined
  /** Held as long as this worker lives; whoever holds it owns every other file. */
  #ownership: Promise<SyncAccessHandle> | undefined

  /** Takes the storage for this window, or tells that another window has it. */
  async open(): Promise<OpenAnswer> {
    this.#ownership ??= takeOwnership()
    // SQLite is the larger part: it loads meanwhile. The first call that needs it tells when that failed.
    this.#loadDatabases().catch(() => undefined)
    try {
      await this.#ownership
    } catch (error) {
      if (isHeld(error)) return 'taken'
      throw error
    }
    this.#files = await OpfsFiles.open(await navigator.storage.getDirectory())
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
  const owner = (await root.getFileHandle('.owner', { create: true })) as OpfsFileHandle
  return patiently(() => owner.createSyncAccessHandle())
}

export type { StorageWorker }

expose(new StorageWorker())
