/** Preferences in one JSON file: answered from memory, written behind, the whole file at a time. */
import type { Preferences } from './device'
import { FileNotFoundError, type FileStore } from './files'
import { logger } from './logger'

type PreferenceValue = string | number | boolean | readonly string[]

/** Reads the stored preferences. A file that cannot be understood is put aside, so that the start succeeds. */
export async function openPreferences(files: FileStore, path: string): Promise<FilePreferences> {
  let text: string
  try {
    text = new TextDecoder().decode(await files.read(path))
  } catch (error) {
    if (error instanceof FileNotFoundError) return new FilePreferences(files, path, {})
    throw error
  }
  const stored = parseObject(text)
  if (!stored) await files.move(path, `${path}.unreadable`)
  return new FilePreferences(files, path, stored ?? {})
}

export class FilePreferences implements Preferences {
  readonly #files: FileStore
  readonly #path: string
  readonly #values: Map<string, PreferenceValue>
  #unwritten = false
  #writing: Promise<void> | undefined

  constructor(files: FileStore, path: string, stored: Readonly<Record<string, PreferenceValue>>) {
    this.#files = files
    this.#path = path
    this.#values = new Map(Object.entries(stored))
  }

  getString(key: string): string | undefined {
    const value = this.#values.get(key)
    return typeof value === 'string' ? value : undefined
  }

  getInt(key: string): number | undefined {
    const value = this.#values.get(key)
    return Number.isInteger(value) ? (value as number) : undefined
  }

  getBool(key: string): boolean | undefined {
    const value = this.#values.get(key)
    return typeof value === 'boolean' ? value : undefined
  }

  getStringList(key: string): string[] | undefined {
    const value = this.#values.get(key)
    return Array.isArray(value) ? [...value] : undefined
  }

  set(key: string, value: PreferenceValue): void {
    this.#values.set(key, Array.isArray(value) ? [...value] : value)
    this.#writeBehind()
  }

  remove(key: string): void {
    if (this.#values.delete(key)) this.#writeBehind()
  }

  keys(): string[] {
    return [...this.#values.keys()]
  }

  async flush(): Promise<void> {
    while (this.#unwritten || this.#writing) await (this.#writing ?? this.#write())
  }

  /** For a file that has been deleted meanwhile. */
  writeAgain(): Promise<void> {
    this.#unwritten = true
    return this.flush()
  }

  #writeBehind(): void {
    this.#unwritten = true
    // A failure leaves the change unwritten: the next change, or `flush`, tries again and tells.
    this.#write().catch(error => logger.warn('The preferences could not be written yet', error))
  }

  /** A full disk has no room for a second file, but less than before finds room in the first one. */
  async #replace(bytes: Uint8Array): Promise<void> {
    try {
      await this.#files.write(this.#path, bytes)
    } catch (error) {
      const room = (await this.#files.exists(this.#path)) ? await this.#files.size(this.#path) : 0
      if (room < bytes.length) throw error
      await this.#files.overwrite(this.#path, bytes)
    }
  }

  /** Writes until nothing is left unwritten; changes made meanwhile go into one more file. */
  #write(): Promise<void> {
    this.#writing ??= (async () => {
      // Changes made in one go are written together.
      await Promise.resolve()
      try {
        while (this.#unwritten) {
          this.#unwritten = false
          const text = JSON.stringify(Object.fromEntries(this.#values))
          await this.#replace(new TextEncoder().encode(text))
        }
      } catch (error) {
        this.#unwritten = true
        throw error
      } finally {
        this.#writing = undefined
      }
    })()
    return this.#writing
  }
}

function parseObject(text: string): Record<string, PreferenceValue> | undefined {
  try {
    const value: unknown = JSON.parse(text)
    const isObject = typeof value === 'object' && value !== null && !Array.isArray(value)
    return isObject ? (value as Record<string, PreferenceValue>) : undefined
  } catch (error) {
    if (error instanceof SyntaxError) return undefined
    throw error
  }
}
