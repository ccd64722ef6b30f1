/** A read-only list of notes over stored records; each record is turned into a note when it is first read. */
import type { KestrumMap } from '../kestrum'
import { Note } from './note'

export interface StoredNote {
  readonly key: number
  /** Notes copy what they take, so they need no protected view. */
  readonly rawValue: KestrumMap
}

export type DbNotes = readonly Note[]

export function dbNotes(records: readonly StoredNote[], unsent: ReadonlySet<number>): DbNotes {
  const cache = new Array<Note | undefined>(records.length).fill(undefined)
  return new Proxy(cache, {
    get(target, key) {
      const value: unknown = Reflect.get(target, key)
      if (value !== undefined || typeof key !== 'string') return value
      const record = records[Number(key)]
      if (!record) return undefined
      const note = noteOf(record, unsent)
      target[Number(key)] = note
      return note
    },
    set() {
      throw new Error('read-only')
    },
  }) as DbNotes
}

export function noteOf({ key, rawValue }: StoredNote, unsent: ReadonlySet<number>): Note {
  const note = Note.recover(rawValue)
  note.recordKey = key
  note.hasUnsentChanges = unsent.has(key)
  return note
}
