/** The origin private file system of a web view, in memory, for tests of killed writers. */
import { type OpfsFileHandle, OpfsFiles, type SyncAccessHandle } from '../browser/opfs-files'
import type { FileStore } from '../files'

/**
 * Where a file can be moved to. Chromium 109 lets it go to a place where there is none, and refuses names with a tilde;
 * 123 moves no file.
 */
export const MOVES = ['anywhere', 'to free places', 'nowhere'] as const
export type Moves = (typeof MOVES)[number]

export class WebViewFiles {
  readonly contents: Map<string, Uint8Array>
  /** Called at each change with the files that a writer killed in its midst leaves. */
  onChange: ((left: WebViewFiles) => void) | undefined
  /** How many bytes there is room for. */
  room = Number.POSITIVE_INFINITY
  readonly #moves: Moves
  readonly #open = new Set<string>()
  #changes = 0

  constructor(moves: Moves, contents: ReadonlyMap<string, Uint8Array> = new Map()) {
    this.#moves = moves
    this.contents = new Map(contents)
  }

  /** Starts the application's own file store, as the storage worker does. */
  start(): Promise<FileStore> {
    return OpfsFiles.open(this.#directory(''))
  }

  #directory(path: string): FileSystemDirectoryHandle {
    const { contents } = this
    const directory = {
      path,
      getDirectoryHandle: async (name: string) => this.#directory(`${path}${name}/`),
      getFileHandle: async (name: string, options?: FileSystemGetFileOptions) => {
        if (this.#moves === 'to free places' && name.includes('~'))
          throw new TypeError('Name is not allowed.')
        if (!contents.has(path + name)) {
          if (!options?.create) throw new DOMException(`${path}${name} is missing`, 'NotFoundError')
          this.#change(files => files.set(path + name, new Uint8Array()))
        }
        return this.#file(path + name)
      },
      removeEntry: async (name: string, options?: FileSystemRemoveOptions) => {
        const removed = options?.recursive
          ? [...contents.keys()].filter(key => key.startsWith(`${path}${name}/`))
          : [path + name]
        for (const key of removed) {
          this.#checkClosed(key)
          this.#change(files => files.delete(key))
        }
      },
      async *entries() {
        for (const key of contents.keys()) {
          const name = key.slice(path.length)
          if (key.startsWith(path) && !name.includes('/')) yield [name, { kind: 'file' }]
        }
      },
    }
    return directory as unknown as FileSystemDirectoryHandle
  }

  #file(path: string): OpfsFileHandle {
    const { contents } = this
    const file = {
      getFile: async () => new File([contents.get(path)!.slice()], path),
      createSyncAccessHandle: async () => this.#accessHandle(path),
      move: async (directory: { path: string }, name: string) => {
        this.#checkClosed(path)
        const target = directory.path + name
        if (this.#moves === 'nowhere') throw new DOMException('Not allowed', 'NotAllowedError')
        if (this.#moves === 'to free places' && contents.has(target))
          throw new DOMException('There is a file', 'InvalidModificationError')
        this.#change(files => {
          files.set(target, files.get(path)!)
          files.delete(path)
        })
      },
    }
    return file as unknown as OpfsFileHandle
  }

  #accessHandle(path: string): SyncAccessHandle {
    this.#checkClosed(path)
    this.#open.add(path)
    const length = () => this.contents.get(path)!.length
    return {
      getSize: length,
      read: (buffer, { at } = { at: 0 }) => {
        const bytes = this.contents.get(path)!.subarray(at, at + buffer.length)
        buffer.set(bytes)
        return bytes.length
      },
      write: (buffer, { at } = { at: 0 }) => {
        const all = [...this.contents.values()].reduce((sum, { length }) => sum + length, 0)
        const count = Math.min(buffer.length, length() + Math.max(0, this.room - all) - at)
        this.#change((contents, written) => {
          const bytes = resized(contents.get(path)!, Math.max(length(), at + written))
          bytes.set(buffer.subarray(0, written), at)
          contents.set(path, bytes)
        }, count)
        if (count < buffer.length) throw new DOMException('The disk is full', 'QuotaExceededError')
        return count
      },
      truncate: size => this.#change(contents => contents.set(path, resized(contents.get(path)!, size))),
      flush: () => undefined,
      close: () => void this.#open.delete(path),
    }
  }

  /** Before a change of so many bytes takes effect, it shows what is left when that is cut short. */
  #change(make: (contents: Map<string, Uint8Array>, count: number) => void, count = 0): void {
    if (this.onChange) {
      const left = new WebViewFiles(this.#moves, this.contents)
      if (count > 0) make(left.contents, (this.#changes++ * 7919) % count)
      this.onChange(left)
    }
    make(this.contents, count)
  }

  #checkClosed(path: string): void {
    if (this.#open.has(path)) throw new DOMException(`${path} is open`, 'NoModificationAllowedError')
  }
}

function resized(bytes: Uint8Array, size: number): Uint8Array {
  const copy = new Uint8Array(size)
  copy.set(bytes.subarray(0, size))
  return copy
}
