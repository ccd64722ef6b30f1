/** One order over all values: it sorts records by key and by the fields that a query names. */
import { Blob } from './blob'
import { Timestamp } from './timestamp'

/** Kinds of values from least to greatest; values of different kinds compare by their kinds. */
enum Kind {
  Null,
  Boolean,
  Number,
  Timestamp,
  Text,
  Blob,
  List,
  Map,
}

function kindOf(value: unknown): Kind {
  if (value === null || value === undefined) return Kind.Null
  if (typeof value === 'boolean') return Kind.Boolean
  if (typeof value === 'number') return Kind.Number
  if (typeof value === 'string') return Kind.Text
  if (value instanceof Timestamp) return Kind.Timestamp
  if (value instanceof Blob) return Kind.Blob
  return Array.isArray(value) ? Kind.List : Kind.Map
}

/** The order of two numbers, texts, timestamps or blobs; nothing for any other pair. */
export function safeCompare(a: unknown, b: unknown): number | undefined {
  if ((typeof a === 'string' && typeof b === 'string') || (typeof a === 'number' && typeof b === 'number')) {
    return a < b ? -1 : a > b ? 1 : 0
  }
  if (a instanceof Timestamp && b instanceof Timestamp) return a.compareTo(b)
  if (a instanceof Blob && b instanceof Blob) return a.compareTo(b)
  return undefined
}

export function compareValue(a: unknown, b: unknown): number {
  const natural = safeCompare(a, b)
  if (natural !== undefined) return natural
  if (Array.isArray(a) && Array.isArray(b)) {
    for (let index = 0; index < a.length && index < b.length; index++) {
      const order = compareValue(a[index], b[index])
      if (order !== 0) return order
    }
    return a.length - b.length
  }
  if (typeof a === 'boolean' && typeof b === 'boolean') return Number(a) - Number(b)
  return kindOf(a) - kindOf(b)
}

/** Plain equality of single values; lists and maps are equal to nothing but themselves. */
export function valuesAreEquals(a: unknown, b: unknown): boolean {
  return (a ?? null) === (b ?? null) || safeCompare(a, b) === 0
}
