/** The page's side of the storage worker: files and databases as the rest of the application knows them. */
import { type Remote, wrap } from 'comlink'
import { FileNotFoundError, type FileStore } from '../files'
import { Lock } from '../lock'
import type { SqlDatabase, SqlResult, SqlRow, SqlStatement, SqlValue } from '../sql'
import type { DatabaseContent } from './opfs-databases'
import { ignoreMissing, OWNER } from './opfs-files'
import type { StorageWorker } from './storage-worker'

/** Another window of this browser has the application open and owns its files. */
export class StorageTakenError extends Error {
  override readonly name = 'StorageTakenError'
}

/** The device has no room for what is to be written. */
export class StorageFullError extends Error {
  override readonly name = 'StorageFullError'
}

/**
 * Called after the files were deleted under the application: its databases are in new ones already, or a failure tells why
 * they are not.
 */
export type OnCleared = (failure?: unknown) => unknown

export interface BrowserStorage {
  readonly files: FileStore
  openDatabase(fileName: string): Promise<SqlDatabase>
  deleteDatabase(fileName: string): Promise<void>
  /** Fails with `StorageTakenError` when another window has the storage. */
  open(): Promise<void>
  /** Looks whether the files are still there, and starts with new ones when they are not. */
  check(): Promise<void>
}

/** The browser may still be clearing. */
const SETTLING = 500
const ANSWER = 5000
const PROMPT = 10_000
const PATIENCE = 40_000

type OpenWorker = () => Promise<Remote<StorageWorker>>

/** The worker starts with the first call that needs it, though not before `earlier` has ended; the calls wait for it. */
export function browserStorage(onCleared: OnCleared, earlier?: Promise<unknown>): BrowserStorage {
  let opening: Promise<OpenedWorker> | undefined
  const checking = new Lock()
  const worker: OpenWorker = async () => {
    opening ??= Promise.allSettled([earlier]).then(() => openWorker())
    return (await opening).remote
  }
  const check = () =>
    checking.run(async () => {
      if (!opening) return
      const opened = await opening
      if (await areFilesThere()) return
      opening = startAnew(opened)
      opening.then(({ loss }) => onCleared(loss), onCleared)
      await opening
    })
  const checkedWorker: OpenWorker = async () => {
    await check()
    return worker()
  }
  return {
    check,
    files: new WorkerFiles(checkedWorker),
    openDatabase: async fileName => {
      await named(fileName, (await worker()).openDatabase(fileName))
      return new WorkerDatabase(worker, fileName)
    },
    deleteDatabase: async fileName => (await worker()).deleteDatabase(fileName),
    open: async () => {
      await worker()
    },
  }
}

interface OpenedWorker {
  readonly remote: Remote<StorageWorker>
  end(): void
  /** What could not be taken over from an earlier worker. */
  readonly loss?: Error | undefined
}

/** Site data can be cleared while the application is open: then its files are gone, though they can still be written to. */
async function areFilesThere(): Promise<boolean> {
  const root = await navigator.storage.getDirectory()
  return (await ignoreMissing(root.getFileHandle(OWNER))) !== undefined
}

const pause = (duration: number) => new Promise<void>(resolve => setTimeout(resolve, duration))

/** Moves to a new worker with new files. */
async function startAnew({ remote, end }: OpenedWorker): Promise<OpenedWorker> {
  await pause(SETTLING)
  let databases: readonly DatabaseContent[] = []
  let loss: Error | undefined
  try {
    databases = await within(ANSWER, remote.databaseContents())
  } catch (cause) {
    // Private windows keep nothing of deleted files, and a worker that was writing when they went answers no more.
    loss = new Error('请关闭应用后重新打开，聊天记录可能已丢失', { cause })
  }
  // Closing one of its deleted files would stop the old worker for good; its end closes them.
  end()
  const start = performance.now()
  const opened = await within(PATIENCE, openWorker(databases))
  // Some browsers make no new files for some 15 seconds; then these are gone, too, when the browser has been closed.
  if (performance.now() - start > PROMPT) loss ??= new Error('请先联网同步记录，再关闭应用重新打开')
  return { ...opened, loss }
}

async function within<T>(patience: number, result: Promise<T>): Promise<T> {
  const tooLate = pause(patience).then(() => {
    throw new Error('本机数据已被清除，请关闭应用后重新打开')
  })
  return Promise.race([result, tooLate])
}

async function openWorker(databases?: readonly DatabaseContent[]): Promise<OpenedWorker> {
  const worker = new Worker(new URL('./storage-worker.ts', import.meta.url), { type: 'module' })
  const remote = wrap<StorageWorker>(worker)
  // A worker whose script cannot be loaded answers nothing.
  const broken = new Promise<never>((_, reject) => {
    worker.onerror = event => reject(new Error(event.message || '存储组件加载失败'))
  })
  try {
    const answer = await named('', Promise.race([remote.open(databases), broken]))
    if (answer === 'taken') throw new StorageTakenError('应用已在另一个窗口中打开，请先关闭那个窗口')
  } catch (error) {
    worker.terminate()
    throw error
  }
  return { remote, end: () => worker.terminate() }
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
  readonly #worker: OpenWorker
  readonly path: string

  constructor(worker: OpenWorker, path: string) {
    this.#worker = worker
    this.path = path
  }

  async erase(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return (await this.#worker()).erase(this.path, sql, values)
  }

  async run(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return (await this.#worker()).run(this.path, sql, values)
  }

  async all(sql: string, values?: readonly SqlValue[]): Promise<SqlRow[]> {
    return (await this.#worker()).all(this.path, sql, values)
  }

  async batch(statements: readonly SqlStatement[]): Promise<void> {
    return (await this.#worker()).batch(this.path, statements)
  }

  async close(): Promise<void> {
    return (await this.#worker()).closeDatabase(this.path)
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
