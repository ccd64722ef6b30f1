/** Files that live in memory, for tests. */
import { FileNotFoundError, type FileStore } from '../files'

/**
 * Directories exist only as the beginnings of paths, so none has to be made. Content is replaced
 * as a whole and never changed in place.
 */
export class MemoryFiles implements FileStore {
  readonly contents = new Map<string, Uint8Array>()

  async exists(path: string): Promise<boolean> {
    return this.contents.has(path)
  }

  async size(path: string): Promise<number> {
    return this.#content(path).length
  }

  async read(path: string): Promise<Uint8Array> {
    // A copy, as in `write`: a caller who later changes its array does not change the file.
    return this.#content(path).slice()
  }

  async write(path: string, bytes: Uint8Array): Promise<void> {
    this.contents.set(path, bytes.slice())
  }

  async append(path: string, bytes: Uint8Array): Promise<void> {
    const before = this.contents.get(path) ?? new Uint8Array()
    const after = new Uint8Array(before.length + bytes.length)
    after.set(before)
    after.set(bytes, before.length)
    this.contents.set(path, after)
  }

  async overwrite(path: string, bytes: Uint8Array): Promise<void> {
    // Called only for its failure: unlike `write`, this must not make a missing file.
    this.#content(path)
    this.contents.set(path, bytes.slice())
  }

  async move(from: string, to: string): Promise<void> {
    // Looked up first, so that a missing `from` fails before anything has changed. Deleting before
    // setting also keeps a file that is moved onto itself.
    const content = this.#content(from)
    this.contents.delete(from)
    this.contents.set(to, content)
  }

  async delete(path: string): Promise<void> {
    this.contents.delete(path)
  }

  async list(directory: string): Promise<string[]> {
    // The closing slash keeps "/support2/a" out of a listing of "/support". Of "/support/a" and
    // "/support/b/c" only "a" is given, since the rest of the other still holds a slash.
    const start = directory.endsWith('/') ? directory : `${directory}/`
    const names = [...this.contents.keys()].filter(path => path.startsWith(start))
    return names.map(path => path.slice(start.length)).filter(name => !name.includes('/'))
  }

  #content(path: string): Uint8Array {
    const content = this.contents.get(path)
    if (!content) throw new FileNotFoundError(path)
    return content
  }
}
