/** The file store of Node: real files, for tests, tools and measurements. */
import { FileNotFoundError, type FileStore } from '../files'
import { Lock } from '../lock'

/**
 * Paths are those of the machine or, given a root directory, lie beneath it. Writes are flushed to the medium
 * before they are reported, and take effect in the order in which they were asked for.
 */
export function nodeFiles(root = ''): FileStore {
  // Asked for at run time, because a bundler would try to carry an import of Node's modules into the browser.
  const fs = process.getBuiltinModule('node:fs/promises')
  const { dirname, join } = process.getBuiltinModule('node:path')
  const place = (path: string) => (root ? join(root, path) : path)

  const order = new Lock()

  async function put(path: string, bytes: Uint8Array, flags: 'a' | 'w'): Promise<void> {
    const file = await fs.open(path, flags).catch(async error => {
      if (!isMissing(error)) throw error
      await fs.mkdir(dirname(path), { recursive: true })
      return fs.open(path, flags)
    })
    try {
      await file.writeFile(bytes)
      await file.datasync()
    } finally {
      await file.close()
    }
  }

  /** A new name in a directory lasts only when the directory is flushed too. */
  async function flushDirectory(path: string): Promise<void> {
    const directory = await fs.open(dirname(path))
    try {
      await directory.sync()
    } finally {
      await directory.close()
    }
  }

  return {
    exists: path => fs.stat(place(path)).then(found => found.isFile(), whenMissing(false)),
    size: path => fs.stat(place(path)).then(found => found.size, failWhenMissing(path)),
    read: path => fs.readFile(place(path)).catch(failWhenMissing(path)),
    write: (path, bytes) => order.run(() => put(place(path), bytes, 'w')),
    append: (path, bytes) => order.run(() => put(place(path), bytes, 'a')),
    overwrite: (path, bytes) =>
      order.run(async () => {
        const file = await fs.open(place(path), 'r+').catch(failWhenMissing(path))
        try {
          await file.write(bytes, 0, bytes.length, 0)
          await file.truncate(bytes.length)
          await file.datasync()
        } finally {
          await file.close()
        }
      }),
    move: (from, to) =>
      order.run(async () => {
        await fs.rename(place(from), place(to)).catch(failWhenMissing(from))
        await flushDirectory(place(to))
      }),
    delete: path => order.run(() => fs.rm(place(path), { force: true })),
    list: async directory => {
      const entries = await fs.readdir(place(directory), { withFileTypes: true }).catch(whenMissing([]))
      return entries.filter(entry => entry.isFile()).map(entry => entry.name)
    },
  }
}

function isMissing(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'ENOENT'
}

function whenMissing<T>(value: T): (error: unknown) => T {
  return error => {
    if (isMissing(error)) return value
    throw error
  }
}

function failWhenMissing(path: string): (error: unknown) => never {
  return error => {
    throw isMissing(error) ? new FileNotFoundError(path) : error
  }
}
