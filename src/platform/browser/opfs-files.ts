/**
 * The application's files on the origin private file system, inside the storage worker. Appends go through a
 * handle that stays open; every write has been flushed before it is answered, so a killed process loses none.
 */
import { proxyMarker } from 'comlink'
import { FileNotFoundError, type FileStore } from '../files'
import { Lock } from '../lock'
import { logger } from '../logger'
import { UNFINISHED } from './passing-file'

/** What the page's type library does not know: these members exist in a worker only. */
export interface SyncAccessHandle {
  getSize(): number
  read(buffer: Uint8Array, options?: { at: number }): number
  write(buffer: Uint8Array, options?: { at: number }): number
  truncate(size: number): void
  flush(): void
  close(): void
}
export interface OpfsFileHandle extends FileSystemFileHandle {
  createSyncAccessHandle(): Promise<SyncAccessHandle>
  move(directory: FileSystemDirectoryHandle, name: string): Promise<void>
}

/** Held as long as the application is open: whoever has it owns every other file. */
export const OWNER = '.owner'

/** New content is written here and moved into place; what a killed process leaves is removed at the next start. */
const CONTENT = `${UNFINISHED}/content`
/** Says which file is being copied over which. It is empty as long as none is. */
const COPYING = `${UNFINISHED}/copying`

/** Stands for a tilde in the names of stored files. */
const TILDE = '%7E'

interface Copying {
  readonly from: string
  readonly to: string
  /** The length of the old content; null when there was no such file. */
  readonly length: number | null
}

export class OpfsFiles implements FileStore {
  /** Lets the page call these methods from its side. */
  readonly [proxyMarker] = true
  readonly #root: FileSystemDirectoryHandle
  readonly #appended = new Map<string, SyncAccessHandle>()
  /** Calls take effect in the order in which they were made, whatever each has to wait for. */
  readonly #order = new Lock()

  constructor(root: FileSystemDirectoryHandle) {
    this.#root = root
  }

  static async open(root: FileSystemDirectoryHandle): Promise<OpfsFiles> {
    const files = new OpfsFiles(root)
    await files.#finishCopying()
    await ignoreMissing(root.removeEntry(UNFINISHED, { recursive: true }))
    return files
  }

  exists(path: string): Promise<boolean> {
    return this.#order.run(async () => (await this.#find(path)) !== undefined)
  }

  size(path: string): Promise<number> {
    return this.#order.run(async () => {
      const open = this.#appended.get(path)
      return open ? open.getSize() : (await (await this.#existing(path)).getFile()).size
    })
  }

  read(path: string): Promise<Uint8Array> {
    return this.#order.run(() => this.#read(path))
  }

  write(path: string, bytes: Uint8Array): Promise<void> {
    return this.#order.run(async () => {
      replaceAll(await this.#openToAppend(CONTENT), bytes)
      await this.#replace(CONTENT, path)
    })
  }

  append(path: string, bytes: Uint8Array): Promise<void> {
    return this.#order.run(async () => {
      const handle = await this.#openToAppend(path)
      const end = handle.getSize()
      try {
        writeAll(handle, bytes, end)
        handle.flush()
      } catch (error) {
        // A full disk must not leave half a record, which the next append would glue itself to.
        handle.truncate(end)
        throw error
      }
    })
  }

  overwrite(path: string, bytes: Uint8Array): Promise<void> {
    return this.#order.run(async () => {
      await this.#existing(path)
      replaceAll(await this.#openToAppend(path), bytes)
    })
  }

  move(from: string, to: string): Promise<void> {
    return this.#order.run(() => this.#replace(from, to))
  }

  delete(path: string): Promise<void> {
    return this.#order.run(() => this.#delete(path))
  }

  list(directory: string): Promise<string[]> {
    return this.#order.run(async () => {
      const handle = await ignoreMissing(this.#directory(split(directory), false))
      if (!handle) return []
      const names: string[] = []
      for await (const [name, entry] of handle.entries())
        if (entry.kind === 'file') names.push(name.replaceAll(TILDE, '~'))
      return names
    })
  }

  async #read(path: string): Promise<Uint8Array> {
    const open = this.#appended.get(path)
    if (!open) {
      const file = await (await this.#existing(path)).getFile()
      return new Uint8Array(await file.arrayBuffer())
    }
    const bytes = new Uint8Array(open.getSize())
    checkCount(open.read(bytes, { at: 0 }), bytes)
    return bytes
  }

  async #delete(path: string): Promise<void> {
    this.#release(path)
    if (!(await this.#find(path))) return
    const [directory, name] = await this.#locate(path, false)
    await patiently(() => directory.removeEntry(name))
  }

  async #replace(from: string, to: string): Promise<void> {
    this.#release(from)
    this.#release(to)
    const file = await this.#existing(from)
    const [directory, name] = await this.#locate(to, true)
    try {
      await patiently(() => file.move(directory, name))
    } catch (error) {
      if (!isImmovable(error)) throw error
      const old = await this.#find(to)
      const copying: Copying = { from, to, length: old ? (await old.getFile()).size : null }
      await this.#noteCopying(copying)
      await this.#copy(copying)
    }
  }

  /**
   * Writes one file over another. Whoever is killed meanwhile leaves a mixture of both; but the new content stays until it
   * is in place, and the next start copies it once more.
   */
  async #copy({ from, to, length }: Copying): Promise<void> {
    if (await this.#find(from)) {
      const bytes = await this.#read(from)
      const target = await this.#openToAppend(to)
      const start = length ?? 0
      try {
        // What the old content has no room for comes first: on a full disk it fails while the old content is whole.
        writeAll(target, bytes.subarray(start), start)
        target.flush()
      } catch (error) {
        if (length === null) await this.#delete(to)
        else target.truncate(length)
        await this.#noteCopying(undefined)
        throw error
      }
      writeAll(target, bytes.subarray(0, start), 0)
      target.truncate(bytes.length)
      target.flush()
      this.#release(to)
      await this.#delete(from)
    }
    await this.#noteCopying(undefined)
  }

  async #noteCopying(copying: Copying | undefined): Promise<void> {
    const text = copying ? JSON.stringify(copying) : ''
    replaceAll(await this.#openToAppend(COPYING), new TextEncoder().encode(text))
  }

  async #noted(): Promise<Copying | undefined> {
    if (!(await this.#find(COPYING))) return undefined
    try {
      return JSON.parse(new TextDecoder().decode(await this.#read(COPYING))) as Copying
    } catch (error) {
      // None, or half a note: whoever is killed while writing it has copied nothing yet.
      if (error instanceof SyntaxError) return undefined
      throw error
    }
  }

  async #finishCopying(): Promise<void> {
    const copying = await this.#noted()
    try {
      if (copying) await this.#copy(copying)
    } catch (error) {
      if (await this.#noted()) throw error
      logger.warn(`${copying?.to} keeps its old content, since the new one has no room`, error)
    } finally {
      this.#release(COPYING)
    }
  }

  /** The handle stays open until the file is moved or deleted. */
  async #openToAppend(path: string): Promise<SyncAccessHandle> {
    const open = this.#appended.get(path)
    if (open) return open
    const [directory, name] = await this.#locate(path, true)
    const file = (await directory.getFileHandle(name, { create: true })) as OpfsFileHandle
    const handle = await patiently(() => file.createSyncAccessHandle())
    this.#appended.set(path, handle)
    return handle
  }

  #release(path: string): void {
    this.#appended.get(path)?.close()
    this.#appended.delete(path)
  }

  async #existing(path: string): Promise<OpfsFileHandle> {
    const file = await this.#find(path)
    if (!file) throw new FileNotFoundError(path)
    return file
  }

  async #find(path: string): Promise<OpfsFileHandle | undefined> {
    const found = this.#locate(path, false).then(([directory, name]) => directory.getFileHandle(name))
    return (await ignoreMissing(found)) as OpfsFileHandle | undefined
  }

  async #locate(path: string, create: boolean): Promise<[FileSystemDirectoryHandle, string]> {
    const names = split(path)
    const name = names.pop()
    if (!name) throw new Error(`Not the path of a file: "${path}"`)
    const directory = await this.#directory(names, create)
    return [directory, await storedName(directory, name)]
  }

  async #directory(names: readonly string[], create: boolean): Promise<FileSystemDirectoryHandle> {
    let directory = this.#root
    for (const name of names) directory = await directory.getDirectoryHandle(name, { create })
    return directory
  }
}

/**
 * After a reload the page that is going may hold its files for a moment: tries again until `patience` ends.
 * No other window can be the holder, since only one owns the storage.
 */
export async function patiently<T>(action: () => Promise<T>, patience = 4000): Promise<T> {
  const end = performance.now() + patience
  for (;;) {
    try {
      return await action()
    } catch (error) {
      if (!isHeld(error) || performance.now() > end) throw error
      await new Promise(resolve => setTimeout(resolve, 50))
    }
  }
}

export function isHeld(error: unknown): boolean {
  return error instanceof DOMException && error.name === 'NoModificationAllowedError'
}

/** Web views until 2025 move no file, or none over another. */
function isImmovable(error: unknown): boolean {
  return error instanceof DOMException && ['NotAllowedError', 'InvalidModificationError'].includes(error.name)
}

function replaceAll(handle: SyncAccessHandle, bytes: Uint8Array): void {
  writeAll(handle, bytes, 0)
  handle.truncate(bytes.length)
  handle.flush()
}

function writeAll(handle: SyncAccessHandle, bytes: Uint8Array, start: number): void {
  checkCount(handle.write(bytes, { at: start }), bytes)
}

/** Private windows tell of a full disk not by an error but by a count of some four thousand million bytes. */
function checkCount(count: number, { length }: Uint8Array): void {
  if (count !== length) throw new Error(`Of ${length} bytes, ${count} were read or written.`)
}

function split(path: string): string[] {
  return path.split('/').filter(name => name !== '')
}

/** Web views until 2023 refuse names with a tilde. A file that has got such a name in a newer one keeps it. */
async function storedName(directory: FileSystemDirectoryHandle, name: string): Promise<string> {
  if (!name.includes('~')) return name
  const isThere = await directory.getFileHandle(name).then(
    () => true,
    () => false,
  )
  return isThere ? name : name.replaceAll('~', TILDE)
}

export async function ignoreMissing<T>(found: Promise<T>): Promise<T | undefined> {
  try {
    return await found
  } catch (error) {
    if (error instanceof DOMException && error.name === 'NotFoundError') return undefined
    throw error
  }
}
