/** The lines of the database file: what they say, and how much of a damaged one can still be read. */
import { fromJsonEncodable, toJsonEncodable } from './json-codec'
import { type ImmutableKestrumRecord, MAIN_STORE, type RecordKey } from './record'
import { decode } from './storage'
import { isMap, type KestrumMap } from './values'

export interface Meta {
  /** Chosen by the application; 0 when none has been set yet. */
  readonly version: number
  /** The mark of this format; null when the file did not say. */
  readonly kestrum: number | null
}

export interface RecordRow {
  readonly store: string
  readonly key: RecordKey
  readonly deleted: boolean
  readonly value: unknown
}

export const metaOf = (version: number): Meta => ({ version, kestrum: 1 })

export const metaLine = ({ version, kestrum }: Meta): string => JSON.stringify({ version, kestrum })

export function recordLine({ key, deleted, store, rawValue }: ImmutableKestrumRecord): string {
  return JSON.stringify({
    key,
    deleted: deleted || undefined,
    store: store.name === MAIN_STORE ? undefined : store.name,
    value: deleted ? undefined : toJsonEncodable(rawValue),
  })
}

/** What a line says: mostly one thing, nothing when it cannot be read. */
export function readLine(line: string | Uint8Array): { rows: (Meta | RecordRow)[]; damaged: boolean } {
  const row = typeof line === 'string' ? parseRow(line) : undefined
  if (row) return { rows: [row], damaged: false }
  return { rows: separate(typeof line === 'string' ? new TextEncoder().encode(line) : line), damaged: true }
}

export function isMeta(row: Meta | RecordRow): row is Meta {
  return 'version' in row
}

function parseRow(line: string): Meta | RecordRow | undefined {
  let row: unknown
  try {
    row = JSON.parse(line)
  } catch {
    return undefined
  }
  if (!isMap(row)) return undefined
  return (row.key ?? null) === null ? metaRow(row) : recordRow(row, line)
}

function metaRow({ version, kestrum = null, codec = null }: KestrumMap): Meta | undefined {
  const readable = Number.isSafeInteger(version) && (kestrum === null || Number.isSafeInteger(kestrum))
  // A codec is a cipher for the records, and there is none here.
  return readable && codec === null
    ? { version: version as number, kestrum: kestrum as number | null }
    : undefined
}

function recordRow(row: KestrumMap, line: string): RecordRow | undefined {
  const { key, store = MAIN_STORE, value = null } = row
  const deleted = row.deleted === true
  if (typeof key !== 'string' && !Number.isSafeInteger(key)) return undefined
  if (typeof store !== 'string' || (value === null && !deleted)) return undefined
  // Custom types are rare: most lines show at a glance that they hold none.
  const custom = line.includes('@') || line.includes('\\u0040')
  return { store, key: key as RecordKey, deleted, value: custom ? fromJsonEncodable(value) : value }
}

const LINE_START = /\{"(?:key|version)":/g

/**
 * Several records can stand in one line, when the line feed between them is garbled or missing: each can still be
 * read for itself. So can a record that was appended to the half one of a killed writer.
 */
function separate(bytes: Uint8Array): (Meta | RecordRow)[] {
  // One character for each byte, whatever the bytes are.
  const characters = new TextDecoder('latin1').decode(bytes)
  const starts = Array.from(characters.matchAll(LINE_START), ({ index }) => index)
  const rows: (Meta | RecordRow)[] = []
  let start = 0
  for (const next of [...starts, bytes.length]) {
    if (next === start) continue
    const row = parseBytes(bytes.subarray(start, next - 1)) ?? parseBytes(bytes.subarray(start, next))
    if (!row) continue
    rows.push(row)
    start = next
  }
  for (const next of starts) {
    const row = next > start ? parseBytes(bytes.subarray(next)) : undefined
    if (row) return [...rows, row]
  }
  return rows
}

function parseBytes(bytes: Uint8Array): Meta | RecordRow | undefined {
  const text = decode(bytes)
  return text === undefined ? undefined : parseRow(text)
}
