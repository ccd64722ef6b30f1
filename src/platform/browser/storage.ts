/** The page's side of the storage worker: files and databases as the rest of the application knows them. */
import { type Remote, wrap } from 'comlink'
import { FileNotFoundError, type FileStore } from '../files'
import type { SqlDatabase, SqlResult, SqlRow, SqlStatement, SqlValue } from '../sql'
import type { StorageWorker } from './storage-worker'

/** Another window of this browser has the application open and owns its files. */
export class StorageTakenError extends Error {
  override readonly name = 'StorageTakenError'
}

export interface BrowserStorage {
  readonly files: FileStore
  openDatabase(fileName: string): Promise<SqlDatabase>
  deleteDatabase(fileName: string): Promise<void>
}

export async function openStorage(): Promise<BrowserStorage> {
  const worker = new Worker(new URL('./storage-worker.ts', import.meta.url), { type: 'module' })
  const remote = wrap<StorageWorker>(worker)
  // A worker whose script cannot be loaded answers nothing.
  const broken = new Promise<never>((_, reject) => {
    worker.onerror = event => reject(new Error(event.message || '存储组件加载失败'))
  })
  try {
    const answer = await Promise.race([remote.open(), broken])
    if (answer === 'taken') throw new StorageTakenError('应用已在另一个窗口中打开，请先关闭那个窗口')
  } catch (error) {
    worker.terminate()
    throw error
  }
  return {
    files: new WorkerFiles(remote),
    openDatabase: async fileName => {
      await remote.openDatabase(fileName)
      return new WorkerDatabase(remote, fileName)
    },
    deleteDatabase: fileName => remote.deleteDatabase(fileName),
  }
}

class WorkerFiles implements FileStore {
  readonly #remote: Remote<StorageWorker>

  constructor(remote: Remote<StorageWorker>) {
    this.#remote = remote
  }

  exists = (path: string): Promise<boolean> => this.#remote.files.exists(path)
  size = (path: string): Promise<number> => named(path, this.#remote.files.size(path))
  read = (path: string): Promise<Uint8Array> => named(path, this.#remote.read(path))
  write = (path: string, bytes: Uint8Array): Promise<void> => this.#remote.files.write(path, bytes)
  append = (path: string, bytes: Uint8Array): Promise<void> => this.#remote.files.append(path, bytes)
  move = (from: string, to: string): Promise<void> => named(from, this.#remote.files.move(from, to))
  delete = (path: string): Promise<void> => this.#remote.files.delete(path)
  list = (directory: string): Promise<string[]> => this.#remote.files.list(directory)
}

class WorkerDatabase implements SqlDatabase {
  readonly #remote: Remote<StorageWorker>
  readonly path: string

  constructor(remote: Remote<StorageWorker>, path: string) {
    this.#remote = remote
    this.path = path
  }

  run(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return this.#remote.run(this.path, sql, values)
  }

  all(sql: string, values?: readonly SqlValue[]): Promise<SqlRow[]> {
    return this.#remote.all(this.path, sql, values)
  }

  batch(statements: readonly SqlStatement[]): Promise<void> {
    return this.#remote.batch(this.path, statements)
  }

  close(): Promise<void> {
    return this.#remote.closeDatabase(this.path)
  }
}

/** An error loses its class on its way out of the worker; the one that callers look for gets it back. */
async function named<T>(path: string, result: Promise<T>): Promise<T> {
  try {
    return await result
  } catch (error) {
    if (error instanceof Error && error.name === 'FileNotFoundError') throw new FileNotFoundError(path)
    throw error
  }
}
