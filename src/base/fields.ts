/** The kinds of fields of a record type; each takes its key and, unless it is required, its default. */
import { RecordError, type RecordReader } from './record-reader'
import type { Field, RecordType } from './record-type'

type Read<T> = (reader: RecordReader, key: string) => T

/** A field of a kind of its own: how a present value is read, and how it is written. */
export function of<T, D = never>(
  key: string,
  read: Read<T>,
  fallback: readonly [D?] = [],
  write: (value: T) => unknown = value => value,
): Field<T | D> {
  return {
    key,
    read: (reader, name) =>
      fallback.length > 0 && !reader.has(name) ? (fallback[0] as D) : read(reader, name),
    write: value => (value === null || value === undefined ? null : write(value as T)),
  }
}

export function text<D = never>(key: string, ...fallback: [D?]): Field<string | D> {
  return of(key, (reader, name) => reader.text(name), fallback)
}

export function integer<D = never>(key: string, ...fallback: [D?]): Field<number | D> {
  return of(key, (reader, name) => reader.integer(name), fallback)
}

export function number<D = never>(key: string, ...fallback: [D?]): Field<number | D> {
  return of(key, (reader, name) => reader.number(name), fallback)
}

export function truth<D = never>(key: string, ...fallback: [D?]): Field<boolean | D> {
  return of(key, (reader, name) => reader.boolean(name), fallback)
}

/** An id that may need 64 bits: a decimal text, whatever the number's size on the way. */
export function longId<D = never>(key: string, ...fallback: [D?]): Field<string | D> {
  return of(key, readLongId, fallback, BigInt)
}

/** An instant, in milliseconds since 1970; an ISO 8601 text on the way. */
export function instant<D = never>(key: string, ...fallback: [D?]): Field<number | D> {
  return of(key, readInstant, fallback, value => new Date(value).toISOString())
}

export function list<T, D = never>(
  key: string,
  item: RecordType<T>,
  ...fallback: [D?]
): Field<readonly T[] | D> {
  return of(
    key,
    (reader, name) => reader.list(name, item.fromJson) as readonly T[],
    fallback,
    values => values.map(item.toJson),
  )
}

/** A list of texts; entries of another kind are turned into texts. */
export function texts<D = never>(key: string, ...fallback: [D?]): Field<readonly string[] | D> {
  return of(key, (reader, name) => reader.list(name, String) as readonly string[], fallback)
}

export function nested<T, D = never>(key: string, type: RecordType<T>, ...fallback: [D?]): Field<T | D> {
  return of(key, (reader, name) => reader.record(name, type.fromJson), fallback, type.toJson)
}

function readLongId(reader: RecordReader, key: string): string {
  const value = reader.raw(key)
  if (typeof value === 'bigint' || (typeof value === 'string' && /^-?\d+$/.test(value))) return String(value)
  return String(reader.integer(key))
}

function readInstant(reader: RecordReader, key: string): number {
  const value = Date.parse(reader.text(key))
  if (Number.isNaN(value)) throw new RecordError(`${reader.nameOf(key)}: expected a date and time`)
  return value
}
