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

/** Asks the worker that is open now. */
type Ask = <T>(question: (worker: Remote<StorageWorker>) => Promise<T>) => Promise<T>

/** The worker starts with the first call that needs it, though not before `earlier` has ended; the calls wait for it. */
export function browserStorage(onCleared: OnCleared, earlier?: Promise<unknown>): BrowserStorage {
  let opening: Promise<OpenedWorker> | undefined
  const checking = new Lock()
  const open = () => {
    opening ??= Promise.allSettled([earlier]).then(() => openWorker())
    return opening
  }
  const ask: Ask = async question => (await open()).ask(question)
  const check = () =>
    checking.run(async () => {
      if (!opening) return
      const opened = await opening
      if (await areFilesThere()) return
      opening = startAnew(opened)
      opening.then(({ loss }) => onCleared(loss), onCleared)
      await opening
    })
  const askChecked: Ask = async question => {
    await check()
    return ask(question)
  }
  return {
    check,
    files: new WorkerFiles(askChecked),
    openDatabase: async fileName => {
      await named(
        fileName,
        ask(worker => worker.openDatabase(fileName)),
      )
      return new WorkerDatabase(ask, fileName)
    },
    deleteDatabase: fileName => ask(worker => worker.deleteDatabase(fileName)),
    open: async () => {
      await open()
    },
  }
}

interface OpenedWorker {
  readonly ask: Ask
  /** What it has not answered by then fails. */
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
async function startAnew({ ask, end }: OpenedWorker): Promise<OpenedWorker> {
  await pause(SETTLING)
  let databases: readonly DatabaseContent[] = []
  let loss: Error | undefined
  try {
    databases = await within(
      ANSWER,
      ask(worker => worker.databaseContents()),
    )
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

const clearedError = () => new Error('本机数据已被清除，请关闭应用后重新打开')

async function within<T>(patience: number, result: Promise<T>): Promise<T> {
  const tooLate = pause(patience).then(() => {
    throw clearedError()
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
  const unanswered = new Set<(reason: Error) => void>()
  return {
    ask: question =>
      new Promise((resolve, reject) => {
        unanswered.add(reject)
        question(remote)
          .then(resolve, reject)
          .finally(() => unanswered.delete(reject))
      }),
    end() {
      worker.terminate()
      for (const fail of unanswered) fail(clearedError())
    },
  }
}

class WorkerFiles implements FileStore {
  readonly #ask: Ask

  constructor(ask: Ask) {
    this.#ask = ask
  }

  exists = (path: string) => this.#askFor(path, worker => worker.files.exists(path))
  size = (path: string) => this.#askFor(path, worker => worker.files.size(path))
  read = (path: string): Promise<Uint8Array> => this.#askFor(path, worker => worker.read(path))
  write = (path: string, bytes: Uint8Array) => this.#askFor(path, worker => worker.files.write(path, bytes))
  append = (path: string, bytes: Uint8Array) => this.#askFor(path, worker => worker.files.append(path, bytes))
  overwrite = (path: string, bytes: Uint8Array) =>
    this.#askFor(path, worker => worker.files.overwrite(path, bytes))
  move = (from: string, to: string) => this.#askFor(from, worker => worker.files.move(from, to))
  delete = (path: string) => this.#askFor(path, worker => worker.files.delete(path))
  list = (directory: string) => this.#askFor(directory, worker => worker.files.list(directory))

  #askFor<T>(path: string, question: (worker: Remote<StorageWorker>) => Promise<T>): Promise<T> {
    return named(path, this.#ask(question))
  }
}

class WorkerDatabase implements SqlDatabase {
  readonly #ask: Ask
  readonly path: string

  constructor(ask: Ask, path: string) {
    this.#ask = ask
    this.path = path
  }

  erase(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return this.#ask(worker => worker.erase(this.path, sql, values))
  }

  run(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return this.#ask(worker => worker.run(this.path, sql, values))
  }

  all(sql: string, values?: readonly SqlValue[]): Promise<SqlRow[]> {
    return this.#ask(worker => worker.all(this.path, sql, values))
  }

  batch(statements: readonly SqlStatement[]): Promise<void> {
    return this.#ask(worker => worker.batch(this.path, statements))
  }

  close(): Promise<void> {
    return this.#ask(worker => worker.closeDatabase(this.path))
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
