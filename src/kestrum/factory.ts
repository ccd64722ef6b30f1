/** Opens databases by the path of their file, each file once. */
import { device, type FileStore, hasDevice } from '../platform'
import { type DatabaseOpenOptions, KestrumDatabase } from './database'
import { FsDatabaseStorage } from './storage'

interface OpenDatabase {
  readonly files: FileStore
  readonly database: Promise<KestrumDatabase>
}

export class DatabaseFactoryIo {
  readonly #files: FileStore | undefined
  readonly #databases = new Map<string, OpenDatabase>()

  /** Without a file store, the files are those of the device or, in Node, the machine's own. */
  constructor(files?: FileStore) {
    this.#files = files
  }

  /** Opening a path again gives the same database; after a failure it starts anew. */
  async openDatabase(path: string, options: DatabaseOpenOptions): Promise<KestrumDatabase> {
    const files = this.#files ?? (await applicationFiles())
    const absolute = absolutePath(path)
    const known = this.#databases.get(absolute)
    if (known?.files === files) return known.database
    const opening = {
      files,
      database: new KestrumDatabase(new FsDatabaseStorage(files, absolute)).open(options),
    }
    this.#databases.set(absolute, opening)
    try {
      return await opening.database
    } catch (error) {
      if (this.#databases.get(absolute) === opening) this.#databases.delete(absolute)
      throw error
    }
  }
}

export const databaseFactoryIo = new DatabaseFactoryIo()

let machineFiles: FileStore | undefined

async function applicationFiles(): Promise<FileStore> {
  if (hasDevice() || typeof process === 'undefined') return device().files
  machineFiles ??= (await import('../platform/node')).nodeFiles()
  return machineFiles
}

/** Two spellings of a path must not open its file twice. */
function absolutePath(path: string): string {
  const directory = path.startsWith('/') || typeof process === 'undefined' ? '' : process.cwd()
  const parts: string[] = []
  for (const part of `${directory}/${path}`.split('/')) {
    if (part === '..') parts.pop()
    else if (part !== '' && part !== '.') parts.push(part)
  }
  return `/${parts.join('/')}`
}
