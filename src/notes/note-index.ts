/** Finds stored notes by what tells them apart, without going through all of them each time. */
import type { KestrumMap } from '../kestrum'
import type { StoredNote } from './db-notes'
import { isSameText } from './note-texts'
import { QUICK_NOTE } from './paipan-type'

export class NoteIndex {
  /** Notes beside which more is kept than their value. */
  readonly marked: Set<number>
  /** By the ids of all copies. Files of earlier versions hold some notes twice. */
  readonly #keysById = new Map<string, readonly number[]>()
  /** A key stays here when its note is gone or has another time by now. */
  readonly #keysByTime = new Map<unknown, readonly number[]>()
  /** The second in which each draft was made. */
  readonly #drafts = new Map<number, string>()

  constructor(records: readonly StoredNote[], beside: readonly StoredNote[]) {
    this.marked = new Set(beside.map(({ key }) => key))
    for (const { key, rawValue } of beside) {
      for (const copy of Array.isArray(rawValue.copies) ? rawValue.copies : []) this.addId(key, copy.NoteId)
    }
    for (const { key, rawValue } of records) this.set(key, rawValue)
  }

  /** The drafts that were made in the second of that time. */
  draftsAt(createdTime: unknown): readonly number[] {
    if (this.#drafts.size === 0) return []
    const second = secondOf(createdTime)
    return [...this.#drafts].filter(entry => entry[1] === second).map(entry => entry[0])
  }

  /** The records of a note that the server knows by that id. */
  keysOf(noteId: string): readonly number[] {
    return this.#keysById.get(noteId) ?? []
  }

  /** The notes that may have been made at that time. */
  keysAt(createdTime: unknown): readonly number[] {
    return this.#keysByTime.get(createdTime) ?? []
  }

  set(key: number, { NoteId, CreatedTime }: KestrumMap): void {
    add(this.#keysByTime, CreatedTime, key)
    if (typeof NoteId !== 'string' || NoteId === '') {
      this.#drafts.set(key, secondOf(CreatedTime))
    } else {
      this.#drafts.delete(key)
      this.addId(key, NoteId)
    }
  }

  addId(key: number, noteId: string): void {
    add(this.#keysById, noteId, key)
  }

  removeId(key: number, noteId: string): void {
    const keys = this.keysOf(noteId).filter(other => other !== key)
    if (keys.length > 0) this.#keysById.set(noteId, keys)
    else this.#keysById.delete(noteId)
  }

  delete(key: number): void {
    this.marked.delete(key)
    this.#drafts.delete(key)
  }
}

function add<K>(map: Map<K, readonly number[]>, name: K, key: number): void {
  const keys = map.get(name)
  if (!keys) map.set(name, [key])
  else if (!keys.includes(key)) map.set(name, [...keys, key])
}

/**
 * Whether two notes with different ids are one that the server has stored twice: everything that no update changes is
 * equal, and their time tells them apart from a note made on purpose in the same way.
 */
export const areDoubles = (a: KestrumMap, b: KestrumMap): boolean =>
  a.CreatedTime === b.CreatedTime && isExact(a.CreatedTime) && haveSameContent(a, b)

/**
 * Whether the server's note was made from this draft. Servers may cut its time to the second: then it may be another one
 * of that second. Nothing when they are two.
 */
export function comesFrom(received: KestrumMap, draft: KestrumMap): 'surely' | 'perhaps' | undefined {
  if (!haveOneOrigin(received, draft) || !haveSameContent(received, draft)) return undefined
  return isExact(received.CreatedTime) && isExact(draft.CreatedTime) ? 'surely' : 'perhaps'
}

/** Two records of one note have its type and the moment of its making, however the server spells that time. */
export function haveOneOrigin(a: Origin, b: Origin): boolean {
  const [first, second] = [digitsOf(a.CreatedTime), digitsOf(b.CreatedTime)]
  const shared = Math.min(first.length, second.length)
  return (
    a.PaipanType === b.PaipanType && shared >= SECONDS && first.slice(0, shared) === second.slice(0, shared)
  )
}

interface Origin {
  readonly CreatedTime?: unknown
  readonly PaipanType?: unknown
}

/** A time cut to the second, or one that looks so, proves nothing. */
export const isExact = (time: unknown): boolean => /[1-9]/.test(digitsOf(time).slice(SECONDS))

/** The digits of a time down to its seconds: 20240501080500. */
const SECONDS = 14

const secondOf = (time: unknown): string => digitsOf(time).slice(0, SECONDS)

const digitsOf = (time: unknown): string =>
  typeof time === 'string' ? time.replace(/(?:Z|[+-]\d\d:?\d\d)$/, '').replace(/\D/g, '') : ''

function haveSameContent(a: KestrumMap, b: KestrumMap): boolean {
  if (a.PaipanType !== b.PaipanType || !isSameText(a.Content, b.Content)) return false
  if (!isSameText(tagsOf(a), tagsOf(b))) return false
  if (a.PaipanType === QUICK_NOTE) return true
  return (
    isSameText(a.PaipanTypeDate, b.PaipanTypeDate) &&
    (a.PaipanTypeBaoshu ?? -1) === (b.PaipanTypeBaoshu ?? -1) &&
    isSameText(a.DateCity, b.DateCity)
  )
}

const tagsOf = ({ Tags }: KestrumMap): unknown[] =>
  Array.isArray(Tags) ? Tags.filter(tag => tag !== '') : []
