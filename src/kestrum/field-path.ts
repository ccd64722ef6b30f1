/** Names a value inside a record: "Usn", "place.city", "tags.0", "`a.b`" for a name with a dot, "_key", "_value". */
import { isMap } from './values'

export interface FieldSource {
  readonly key: unknown
  readonly rawValue: unknown
}

export class FieldPath {
  readonly text: string
  readonly #parts: readonly string[]

  constructor(text: string) {
    this.text = text
    this.#parts = getFieldParts(text)
  }

  /** The value at the path; null where the record has none. */
  read(record: FieldSource): unknown {
    if (this.text === '_value') return record.rawValue
    if (this.text === '_key') return record.key
    if (!isMap(record.rawValue)) return null
    let value: unknown = record.rawValue
    for (const part of this.#parts) value = entryOf(value, part)
    return value
  }

  /** Like a test of `read`, but the part "@" stands for any element of a list. */
  someValue(record: FieldSource, test: (value: unknown) => boolean): boolean {
    if (this.text === '_value' || this.text === '_key') return test(this.read(record))
    return isMap(record.rawValue) && someAt(record.rawValue, this.#parts, test)
  }
}

export function getFieldParts(path: string): string[] {
  const enclosed = path.length >= 2 && path.startsWith('`') && path.endsWith('`')
  return enclosed ? [path.slice(1, -1)] : path.split('.')
}

function entryOf(value: unknown, part: string): unknown {
  if (Array.isArray(value)) return /^\d+$/.test(part) ? (value[Number(part)] ?? null) : null
  return isMap(value) && Object.hasOwn(value, part) ? value[part] : null
}

function someAt(value: unknown, parts: readonly string[], test: (value: unknown) => boolean): boolean {
  const [part, ...rest] = parts
  if (part === undefined) return test(value)
  if (Array.isArray(value) && part === '@') return value.some(entry => someAt(entry, rest, test))
  return someAt(entryOf(value, part), rest, test)
}
