/**
 * Records that travel as JSON, described once: the fields with their keys, kinds and defaults. The description
 * reads (`fromJson`), writes (`toJson`) and gives the TypeScript type.
 *
 *     export const Quota = recordType('Quota', { used: field.integer('used'), note: field.text('note', null) })
 *     export type Quota = RecordOf<typeof Quota>
 *
 * A field without a default is required. An optional one has the default null and is written as null.
 */
import { RecordReader } from './record-reader'

export interface Field<T> {
  readonly key: string
  /** Where it is written under another key than it is read from; null: it is not written. */
  readonly writtenAs?: string | null
  read(reader: RecordReader): T
  write(value: T): unknown
}

type Fields = Readonly<Record<string, Field<unknown>>>
type ValuesOf<F extends Fields> = {
  readonly [Name in keyof F]: F[Name] extends Field<infer T> ? T : never
}

export interface RecordType<T> {
  /** Reads a record from outside; `name` is its place for errors, such as "Rooms.data[3]". */
  fromJson(source: unknown, name?: string): T
  /** Members in the order of the description. */
  toJson(value: T): Record<string, unknown>
}

export type RecordOf<R> = R extends RecordType<infer T> ? T : never

/** @__NO_SIDE_EFFECTS__ */
export function recordType<F extends Fields>(name: string, fields: F): RecordType<ValuesOf<F>> {
  const entries = Object.entries(fields)
  return {
    fromJson(source, place = name) {
      const reader = new RecordReader(source, place)
      return Object.fromEntries(entries.map(([member, { read }]) => [member, read(reader)])) as ValuesOf<F>
    },
    toJson(value) {
      const values = value as Readonly<Record<string, unknown>>
      const written = entries.filter(([, { writtenAs }]) => writtenAs !== null)
      return Object.fromEntries(
        written.map(([member, { key, writtenAs, write }]) => [writtenAs ?? key, write(values[member])]),
      )
    },
  }
}
