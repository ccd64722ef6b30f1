/** Finds stored notes by what tells them apart, without going through all of them each time. */
import type { StoredNote } from './db-notes'

/** What two records of one note have in common before the server has given it an id. */
interface Origin {
  readonly CreatedTime?: unknown
  readonly PaipanType?: unknown
}

export class NoteIndex {
  /** Notes with changes that the server has not taken. */
  readonly unsent: Set<number>
  /** Files of earlier versions hold some notes twice. */
  readonly #keysById = new Map<string, number[]>()
  readonly #drafts = new Map<number, Origin>()

  constructor(records: readonly StoredNote[], unsent: Iterable<number>) {
    this.unsent = new Set(unsent)
    for (const { key, rawValue } of records) this.set(key, rawValue)
  }

  /** The records of a note that the server knows by that id. */
  keysOf(noteId: string): readonly number[] {
    return this.#keysById.get(noteId) ?? []
  }

  /** The draft from which a note was made. */
  draftOf(note: Origin): number | undefined {
    for (const [key, draft] of this.#drafts) if (haveOneOrigin(draft, note)) return key
    return undefined
  }

  set(key: number, value: StoredNote['rawValue']): void {
    const { NoteId, CreatedTime, PaipanType } = value
    if (typeof NoteId !== 'string' || NoteId === '') {
      this.#drafts.set(key, { CreatedTime, PaipanType })
      return
    }
    this.#drafts.delete(key)
    const keys = this.#keysById.get(NoteId)
    if (!keys) this.#keysById.set(NoteId, [key])
    else if (!keys.includes(key)) keys.push(key)
  }

  delete(key: number, value: StoredNote['rawValue'] | undefined): void {
    this.unsent.delete(key)
    this.#drafts.delete(key)
    const noteId = String(value?.NoteId ?? '')
    const keys = this.keysOf(noteId).filter(other => other !== key)
    if (keys.length > 0) this.#keysById.set(noteId, keys)
    else this.#keysById.delete(noteId)
  }
}

/**
 * A note is known by its type and the moment of its making, to the millisecond. The server may spell that time
 * otherwise or cut it short.
 */
export function haveOneOrigin(a: Origin, b: Origin): boolean {
  if (a.PaipanType !== b.PaipanType || typeof a.CreatedTime !== 'string' || typeof b.CreatedTime !== 'string')
    return false
  if (a.CreatedTime === b.CreatedTime) return true
  const [first, second] = [a.CreatedTime, b.CreatedTime].map(time =>
    time.replace(/(?:Z|[+-]\d\d:?\d\d)$/, '').replace(/\D/g, ''),
  )
  const shared = Math.min(first.length, second.length)
  return shared >= 14 && first.slice(0, shared) === second.slice(0, shared)
}
