/** The kinds of fields of a record type; each takes its key and, unless it is required, its default. */
import { RecordError, type RecordReader } from './record-reader'
import type { Field, RecordType } from './record-type'

export interface FieldKind<T> {
  (key: string): Field<T>
  <D>(key: string, whenMissing: D): Field<T | D>
}

/**
 * A kind of field: how a present value is read, and how it is written.
 * @__NO_SIDE_EFFECTS__
 */
export function kind<T>(
  read: (reader: RecordReader, key: string) => T,
  write: (value: T) => unknown = value => value,
): FieldKind<T> {
  return <D>(key: string, ...fallback: [D?]): Field<T | D> => ({
    key,
    read: reader => (fallback.length > 0 && !reader.has(key) ? (fallback[0] as D) : read(reader, key)),
    write: value => (value === null || value === undefined ? null : write(value as T)),
  })
}

export const text = kind((reader, key) => reader.text(key))
export const integer = kind((reader, key) => reader.integer(key))
export const number = kind((reader, key) => reader.number(key))
export const truth = kind((reader, key) => reader.boolean(key))

/** An id that may need 64 bits: a decimal text here, a number in JSON and SQLite. */
export const longId = kind(readLongId, shortestInteger)

/** An instant: milliseconds since 1970 here, an ISO 8601 text in JSON. */
export const instant = kind(readInstant, value => new Date(value).toISOString())

/** A list of texts; entries of another kind are turned into texts. */
export const texts = kind((reader, key) => reader.list(key, String) as readonly string[])

/** @__NO_SIDE_EFFECTS__ */
export function list<T>(key: string, item: RecordType<T>): Field<readonly T[]>
export function list<T, D>(key: string, item: RecordType<T>, whenMissing: D): Field<readonly T[] | D>
export function list<T>(key: string, item: RecordType<T>, ...fallback: [unknown?]): Field<unknown> {
  const listOf = kind<readonly T[]>(
    (reader, name) => reader.list(name, (entry, place) => item.fromJson(entry, place)),
    values => values.map(value => item.toJson(value)),
  )
  return fallback.length > 0 ? listOf(key, fallback[0]) : listOf(key)
}

/** @__NO_SIDE_EFFECTS__ */
export function record<T>(key: string, type: RecordType<T>): Field<T>
export function record<T>(key: string, type: RecordType<T>, whenMissing: null): Field<T | null>
export function record<T>(key: string, type: RecordType<T>, ...fallback: [null?]): Field<unknown> {
  const recordOf = kind<T>(
    (reader, name) => reader.record(name, type.fromJson),
    value => type.toJson(value),
  )
  return fallback.length > 0 ? recordOf(key, null) : recordOf(key)
}

/** The field read in a way of its own, which may look at the other members too. */
export function readBy<T>(field: Field<T>, read: (reader: RecordReader) => T): Field<T> {
  return { ...field, read }
}

/** The field read as it is, and written under another key. */
export function writtenAs<T>(key: string, field: Field<T>): Field<T> {
  return { ...field, writtenAs: key }
}

/** The field read as it is, and never written. */
export function readOnly<T>(field: Field<T>): Field<T> {
  return { ...field, writtenAs: null }
}

function shortestInteger(digits: string): number | bigint {
  const number = Number(digits)
  return Number.isSafeInteger(number) ? number : BigInt(digits)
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
