/** The page's side of the storage worker: files and databases as the rest of the application knows them. */
import { type Remote, wrap } from 'comlink'
import { FileNotFoundError, type FileStore } from '../files'
import type { SqlDatabase, SqlResult, SqlRow, SqlStatement, SqlValue } from '../sql'
import type { StorageWorker } from './storage-worker'

/** Another window of this browser has the application open and owns its files. */
export class StorageTakenError extends Error {
  override readonly name = 'StorageTakenError'
}

/** The device has no room for what is to be written. */
export class StorageFullError extends Error {
  override readonly name = 'StorageFullError'
}

export interface BrowserStorage {
  readonly files: FileStore
  openDatabase(fileName: string): Promise<SqlDatabase>
  deleteDatabase(fileName: string): Promise<void>
  /** Fails with `StorageTakenError` when another window has the storage. */
  open(): Promise<void>
}

type OpenWorker = () => Promise<Remote<StorageWorker>>

/** The worker starts with the first call that needs it, though not before `earlier` has ended; the calls wait for it. */
export function browserStorage(earlier?: Promise<unknown>): BrowserStorage {
  let opening: Promise<Remote<StorageWorker>> | undefined
  const worker: OpenWorker = () => {
    opening ??= Promise.allSettled([earlier]).then(openWorker)
    return opening
  }
  return {
    files: new WorkerFiles(worker),
    openDatabase: async fileName => {
      const remote = await worker()
      await named(fileName, remote.openDatabase(fileName))
      return new WorkerDatabase(remote, fileName)
    },
    deleteDatabase: async fileName => (await worker()).deleteDatabase(fileName),
    open: async () => {
      await worker()
    },
  }
}

async function openWorker(): Promise<Remote<StorageWorker>> {
  const worker = new Worker(new URL('./storage-worker.ts', import.meta.url), { type: 'module' })
  const remote = wrap<StorageWorker>(worker)
  // A worker whose script cannot be loaded answers nothing.
  const broken = new Promise<never>((_, reject) => {
    worker.onerror = event => reject(new Error(event.message || '存储组件加载失败'))
  })
  try {
    const answer = await named('', Promise.race([remote.open(), broken]))
    if (answer === 'taken') throw new StorageTakenError('应用已在另一个窗口中打开，请先关闭那个窗口')
  } catch (error) {
    worker.terminate()
    throw error
  }
  return remote
}

class WorkerFiles implements FileStore {
  readonly #worker: OpenWorker

  constructor(worker: OpenWorker) {
    this.#worker = worker
  }

  exists = async (path: string): Promise<boolean> => (await this.#worker()).files.exists(path)
  size = async (path: string): Promise<number> => named(path, (await this.#worker()).files.size(path))
  read = async (path: string): Promise<Uint8Array> => named(path, (await this.#worker()).read(path))
  write = async (path: string, bytes: Uint8Array): Promise<void> =>
    named(path, (await this.#worker()).files.write(path, bytes))
  append = async (path: string, bytes: Uint8Array): Promise<void> =>
    named(path, (await this.#worker()).files.append(path, bytes))
  overwrite = async (path: string, bytes: Uint8Array): Promise<void> =>
    named(path, (await this.#worker()).files.overwrite(path, bytes))
  move = async (from: string, to: string): Promise<void> =>
    named(from, (await this.#worker()).files.move(from, to))
  delete = async (path: string): Promise<void> => (await this.#worker()).files.delete(path)
  list = async (directory: string): Promise<string[]> => (await this.#worker()).files.list(directory)
}

class WorkerDatabase implements SqlDatabase {
  readonly #remote: Remote<StorageWorker>
  readonly path: string

  constructor(remote: Remote<StorageWorker>, path: string) {
    this.#remote = remote
    this.path = path
  }

  erase(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return this.#remote.erase(this.path, sql, values)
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

/** An error loses its class on its way out of the worker; those that callers or users know get it back. */
async function named<T>(path: string, result: Promise<T>): Promise<T> {
  try {
    return await result
  } catch (error) {
    if (error instanceof Error && error.name === 'FileNotFoundError') throw new FileNotFoundError(path)
    if (error instanceof Error && error.name === 'QuotaExceededError')
      throw new StorageFullError('手机存储空间已满，请先清理出一些空间', { cause: error })
    throw error
  }
}
