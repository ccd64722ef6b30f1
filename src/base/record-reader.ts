/**
 * Reads records that come from outside. It knows required members, defaults and wrong types, and its errors name
 * the member at fault: "Note.Usn: expected a whole number, found text".
 */
export type JsonRecord = Readonly<Record<string, unknown>>

export class RecordError extends Error {
  override readonly name = 'RecordError'
}

export class RecordReader {
  readonly #record: JsonRecord
  readonly #name: string

  constructor(source: unknown, name: string) {
    this.#record = recordEntry(source, name)
    this.#name = name
  }

  has(key: string): boolean {
    return this.raw(key) !== undefined
  }

  /** The member as it stands; a null counts as missing. */
  raw(key: string): unknown {
    return Object.hasOwn(this.#record, key) ? (this.#record[key] ?? undefined) : undefined
  }

  /** How errors name the member. */
  nameOf(key: string): string {
    return `${this.#name}.${key}`
  }

  text(key: string): string
  text<D>(key: string, whenMissing: D): string | D
  text(key: string, ...fallback: unknown[]): unknown {
    return this.#read(key, 'text', value => typeof value === 'string', fallback)
  }

  integer(key: string): number
  integer<D>(key: string, whenMissing: D): number | D
  integer(key: string, ...fallback: unknown[]): unknown {
    return this.#read(key, 'a whole number', value => Number.isSafeInteger(value), fallback)
  }

  number(key: string): number
  number<D>(key: string, whenMissing: D): number | D
  number(key: string, ...fallback: unknown[]): unknown {
    return this.#read(key, 'a number', value => typeof value === 'number', fallback)
  }

  boolean(key: string): boolean
  boolean<D>(key: string, whenMissing: D): boolean | D
  boolean(key: string, ...fallback: unknown[]): unknown {
    return this.#read(key, 'true or false', value => typeof value === 'boolean', fallback)
  }

  /** A list whose entries `read` turns into values; `read` is given the entry and its name for errors. */
  list<T>(key: string, read: (entry: unknown, name: string) => T): T[]
  list<T, D>(key: string, read: (entry: unknown, name: string) => T, whenMissing: D): T[] | D
  list<T>(key: string, read: (entry: unknown, name: string) => T, ...fallback: unknown[]): unknown {
    const value = this.#read(key, 'a list', Array.isArray, fallback)
    if (!Array.isArray(value) || (fallback.length > 0 && value === fallback[0])) return value
    return value.map((entry, index) => read(entry, `${this.#name}.${key}[${index}]`))
  }

  record<T>(key: string, read: (entry: unknown, name: string) => T): T
  record<T, D>(key: string, read: (entry: unknown, name: string) => T, whenMissing: D): T | D
  record<T>(key: string, read: (entry: unknown, name: string) => T, ...fallback: unknown[]): unknown {
    const value = this.raw(key)
    if (value === undefined && fallback.length > 0) return fallback[0]
    return read(value, `${this.#name}.${key}`)
  }

  #read(key: string, expected: string, fits: (value: unknown) => boolean, fallback: unknown[]): unknown {
    const value = this.raw(key)
    if (value === undefined && fallback.length > 0) return fallback[0]
    if (!fits(value))
      throw new RecordError(`${this.#name}.${key}: expected ${expected}, found ${kindOf(value)}`)
    return value
  }
}

/** For `list` and `record`: what must be a record, and stays as it is. */
export function recordEntry(entry: unknown, name: string): JsonRecord {
  if (typeof entry === 'object' && entry !== null && !Array.isArray(entry)) return entry as JsonRecord
  throw new RecordError(`${name}: expected a record, found ${kindOf(entry)}`)
}

function kindOf(value: unknown): string {
  if (value === undefined || value === null) return 'nothing'
  if (typeof value === 'string') return 'text'
  if (Array.isArray(value)) return 'a list'
  return typeof value === 'object' ? 'a record' : `the ${typeof value} ${String(value)}`
}
