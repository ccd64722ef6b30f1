/**
 * The notes on this device: drafts that the server does not have yet, and copies of what it has. One note has one
 * record, whatever happens to it.
 *
 * Beside the notes the file keeps which of them hold changes that the server has not taken, and up to which number
 * the server's notes have been fetched.
 */
import { Lock } from '../base'
import {
  type DatabaseClient,
  type DatabaseFactoryIo,
  databaseFactoryIo,
  Filter,
  Finder,
  intMapStoreFactory,
  type KestrumDatabase,
  type KestrumMap,
  type KestrumTransaction,
  type SnapshotStream,
  SortOrder,
} from '../kestrum'
import { device } from '../platform'
import { type DbNotes, dbNotes, noteOf, type StoredNote } from './db-notes'
import type { Note } from './note'
import { haveOneOrigin, NoteIndex } from './note-index'
import { createdTimeNow } from './note-moment'
import type { ReceivedNote } from './notes-api'
import { loadDistricts } from './place'

const notes = intMapStoreFactory.store('notes')
/**
 * A record under the key of each note that holds unsent changes. That of a draft which the server may have, although no
 * acceptance came, holds the texts that were sent.
 */
const unsentNotes = intMapStoreFactory.store('unsentNotes')
const progress = intMapStoreFactory.store('syncProgress').record(1)

const NEWEST_FIRST = new Finder({ sortOrders: [new SortOrder('CreatedTime')] })
const HIGHEST_NUMBER = new Finder({ sortOrders: [new SortOrder('Usn')], limit: 1 })

/** What the server answers to an accepted note. */
export interface ServerIds {
  readonly NoteId: string
  readonly NotebookId: string
  readonly Usn: number | null
}

/** What users and the server change of a note after its making. */
const CHANGEABLE = ['NotebookId', 'Title', 'PaipanAnswer', 'PaipanFeedback', 'AIJiepanId', 'PaipanCustomers']

/** Those texts of a note that differ from another state of it. */
const changedTexts = (note: KestrumMap, before: KestrumMap): KestrumMap =>
  Object.fromEntries(
    CHANGEABLE.filter(key => JSON.stringify(note[key] || '') !== JSON.stringify(before[key] || '')).map(
      key => [key, note[key]],
    ),
  )

const haveSameTexts = (a: KestrumMap, b: KestrumMap): boolean => Object.keys(changedTexts(a, b)).length === 0

export class NoteRecords {
  readonly #factory: DatabaseFactoryIo
  readonly #opening = new Lock()
  #database: KestrumDatabase | undefined
  #index: NoteIndex | undefined
  /** While no note changes, everyone gets the same list, with the notes that have been read from it. */
  readonly #lists = new WeakMap<object, DbNotes>()

  constructor(factory = databaseFactoryIo) {
    this.#factory = factory
  }

  /** Opens "notes.db" the first time; a failed opening is tried again at the next call. */
  ready(): Promise<KestrumDatabase> {
    return this.#opening.run(async () => {
      if (!this.#database) {
        const path = `${await device().directory('documents')}/notes.db`
        const [database] = await Promise.all([
          this.#factory.openDatabase(path, { version: 1 }),
          loadDistricts(),
        ])
        await moveRecordZero(database)
        await beginProgress(database)
        this.#database = database
      }
      return this.#database
    })
  }

  /** Every note, the newest first, now and after each change. */
  onNotes(): SnapshotStream<DbNotes> {
    const database = this.#open()
    return notes
      .query(NEWEST_FIRST)
      .onSnapshots(database)
      .map(snapshots => {
        const list = this.#lists.get(snapshots) ?? dbNotes(snapshots, this.#marks(database))
        this.#lists.set(snapshots, list)
        return list
      })
  }

  /** The note under that key as it now stands. */
  async get(key: number): Promise<Note | undefined> {
    const database = this.#open()
    const value = await notes.record(key).get(database)
    return value && noteOf({ key, rawValue: value }, this.#marks(database))
  }

  /** The record that a note from a screen belongs to, as it now stands. */
  async find(note: Note): Promise<Note | undefined> {
    const key = await this.#write((transaction, index) => this.#find(transaction, index, note))
    return key === undefined ? undefined : this.get(key)
  }

  /** The keys of the notes that wait for the server, the newest note first. */
  async waiting(): Promise<number[]> {
    const database = this.#open()
    const marks = this.#marks(database)
    const timeOf = ({ rawValue }: StoredNote) => String(rawValue.CreatedTime ?? '')
    return (await notes.findImmutableRecords(database, new Finder()))
      .filter(({ key, rawValue }) => !rawValue.NoteId || marks.has(key))
      .sort((a, b) => (timeOf(a) < timeOf(b) ? 1 : -1))
      .map(record => record.key)
  }

  /** The number up to which the server's notes are here. */
  async pulledUsn(client: DatabaseClient = this.#open()): Promise<number> {
    return Number((await progress.get(client))?.usn ?? 0)
  }

  /**
   * Never in one transaction with the notes: a writer killed in its midst might leave the number without the notes,
   * and they would never be asked for again.
   */
  async setPulledUsn(usn: number): Promise<void> {
    await progress.put(this.#open(), { usn })
  }

  /**
   * Keeps a note with its present texts, as a draft or as an unsent change, in the record that it has. Should the
   * server meanwhile know the note, it takes over the server's id and number. Tells whether it was not here before.
   */
  async keep(note: Note): Promise<boolean> {
    note.CreatedTime ||= createdTimeNow()
    const isNew = await this.#write(async (transaction, index) => {
      const key = await this.#find(transaction, index, note)
      const stored = key && (await notes.record(key).get(transaction))
      if (stored) Object.assign(note, { NoteId: stored.NoteId, Usn: stored.Usn })
      // All notes up to that number are here: this one has been deleted elsewhere, and begins anew.
      else if (note.Usn && note.Usn <= (await this.pulledUsn(transaction))) note.NoteId = ''
      if (!note.NoteId) note.Usn = -1
      note.recordKey = await this.#put(transaction, index, key, note.toJson())
      if (note.isOnServer) await this.#mark(transaction, index, note.recordKey, true)
      return !stored
    })
    note.hasUnsentChanges = note.isOnServer
    return isNew
  }

  /** The draft is about to be sent as it is. Whatever happens then, the server may have it. */
  async keepAttempt(sent: Note): Promise<void> {
    await this.#write(async (transaction, index) => {
      const key = sent.recordKey
      const stored = await notes.record(key).get(transaction)
      // A fetch may have brought the answer.
      if (!stored || stored.NoteId) return
      index.unsent.add(key)
      await unsentNotes.record(key).put(transaction, changedTexts(sent.toJson(), {}))
    })
  }

  /** The server has accepted the note as it was sent; texts written since then stay unsent. */
  async settle(sent: Note, ids: ServerIds): Promise<void> {
    await this.#write(async (transaction, index) => {
      const key = sent.recordKey
      const stored = (await notes.record(key).get(transaction)) ?? sent.toJson()
      const Usn = ids.Usn ?? Math.max(0, Number(stored.Usn ?? 0))
      // A higher number was fetched meanwhile: another device has written over what was sent.
      const changed = !haveSameTexts(stored, sent.toJson()) || Number(stored.Usn ?? 0) > Usn
      const NotebookId = changed ? stored.NotebookId : ids.NotebookId
      const number = Math.max(Usn, Number(stored.Usn ?? 0))
      await this.#put(transaction, index, key, { ...stored, NoteId: ids.NoteId, NotebookId, Usn: number })
      await this.#mark(transaction, index, key, changed)
      // A fetch may have brought the same note while the answer was on its way.
      for (const other of index.keysOf(ids.NoteId))
        if (other !== key) await this.#delete(transaction, index, other)
    })
  }

  /** The server has moved a note to another notebook; its texts were not sent. */
  async refile(note: Note, { NotebookId, Usn }: ServerIds): Promise<void> {
    await this.#write(async (transaction, index) => {
      const stored = await notes.record(note.recordKey).get(transaction)
      if (stored) await this.#put(transaction, index, note.recordKey, { ...stored, NotebookId, Usn })
    })
  }

  /** Merges a page of the server's notes in the order of their numbers, all of them or none. */
  async merge(page: readonly ReceivedNote[]): Promise<void> {
    // A number below 0 would make it a draft.
    for (const { note } of page) note.Usn = Math.max(0, note.Usn ?? 0)
    const received = page.filter(({ note }) => note.NoteId).sort((a, b) => a.note.Usn! - b.note.Usn!)
    await this.#write(async (transaction, index) => {
      for (const { note, isDeleted } of received) {
        if (isDeleted) await this.#mergeDeletion(transaction, index, note)
        else await this.#mergeNote(transaction, index, note)
      }
    })
  }

  async delete(key: number): Promise<void> {
    await this.#write((transaction, index) => this.#delete(transaction, index, key))
  }

  /** Deletes everything: the notes belong to the user who leaves. */
  async clearAll(): Promise<void> {
    const clear = () =>
      this.#write(async transaction => {
        this.#index = undefined
        for (const store of [notes, unsentNotes]) await store.delete(transaction)
        await progress.put(transaction, { usn: 0 })
      })
    // A full disk has no room for thousands of deletions, but for the small new file that the next write makes.
    await clear().catch(clear)
  }

  /** Deletes what can be fetched again: never a draft or an unsent change. */
  async clearFetched(): Promise<void> {
    await this.setPulledUsn(0)
    await this.#write(async (transaction, index) => {
      for (const { key, value } of await notes.findImmutableRecords(transaction, new Finder())) {
        if (value.NoteId && !index.unsent.has(key)) await this.#delete(transaction, index, key)
      }
    })
  }

  async #mergeNote(transaction: KestrumTransaction, index: NoteIndex, note: Note): Promise<void> {
    const received = note.toJson()
    const [first, ...others] = await this.#byNumber(transaction, index.keysOf(note.NoteId!))
    for (const { key } of others) await this.#delete(transaction, index, key)
    if (!first) {
      // Perhaps a draft of this device whose acceptance never arrived here.
      const draft = index.draftOf(received)
      const stored = draft && (await notes.record(draft).get(transaction))
      const sent = draft && (await unsentNotes.record(draft).get(transaction))
      // Other texts than those that were sent are new here; the rest may be new on another device.
      const merged = stored ? { ...received, ...changedTexts(stored, sent || {}) } : received
      const key = await this.#put(transaction, index, draft, merged)
      if (stored) await this.#mark(transaction, index, key, !haveSameTexts(merged, received))
      return
    }
    const { key, value } = first
    if (Number(value.Usn ?? 0) > note.Usn!) return
    // Unsent texts stay; they will be sent with the new number.
    await this.#put(transaction, index, key, index.unsent.has(key) ? { ...value, Usn: note.Usn } : received)
  }

  async #mergeDeletion(transaction: KestrumTransaction, index: NoteIndex, note: Note): Promise<void> {
    for (const { key, value } of await this.#byNumber(transaction, index.keysOf(note.NoteId!))) {
      const isUnsent = index.unsent.has(key)
      await this.#delete(transaction, index, key)
      // What was written here and never sent outlives the deletion elsewhere, as a new draft.
      const CreatedTime = value.CreatedTime || createdTimeNow()
      if (isUnsent) await this.#put(transaction, index, key, { ...value, NoteId: '', Usn: -1, CreatedTime })
    }
  }

  /** The records of one note, that with the highest number first. */
  async #byNumber(transaction: KestrumTransaction, keys: readonly number[]) {
    const records: { key: number; value: KestrumMap }[] = []
    for (const key of keys) {
      const value = await notes.record(key).get(transaction)
      if (value) records.push({ key, value })
    }
    return records.sort((a, b) => Number(b.value.Usn ?? 0) - Number(a.value.Usn ?? 0))
  }

  /** The record that a note from outside the store belongs to. */
  async #find(transaction: KestrumTransaction, index: NoteIndex, note: Note): Promise<number | undefined> {
    const [known] = await this.#byNumber(transaction, index.keysOf(note.NoteId ?? ''))
    if (known) return known.key
    const own = note.recordKey > 0 ? await notes.record(note.recordKey).get(transaction) : undefined
    if (own && haveOneOrigin(own, note)) return note.recordKey
    const sameTime = new Finder({ filter: Filter.equals('CreatedTime', note.CreatedTime) })
    const found = await notes.findImmutableRecords(transaction, sameTime)
    return found.find(({ value }) => haveOneOrigin(value, note))?.key
  }

  async #put(transaction: KestrumTransaction, index: NoteIndex, key: number | undefined, value: KestrumMap) {
    const used = key ?? (await notes.add(transaction, value))
    if (key) await notes.record(key).put(transaction, value)
    index.set(used, value)
    return used
  }

  async #delete(transaction: KestrumTransaction, index: NoteIndex, key: number): Promise<void> {
    index.delete(key, await notes.record(key).get(transaction))
    await notes.record(key).delete(transaction)
    await unsentNotes.record(key).delete(transaction)
  }

  async #mark(
    transaction: KestrumTransaction,
    index: NoteIndex,
    key: number,
    isUnsent: boolean,
  ): Promise<void> {
    if (index.unsent.has(key) === isUnsent) return
    if (isUnsent) {
      index.unsent.add(key)
      await unsentNotes.record(key).put(transaction, {})
    } else {
      index.unsent.delete(key)
      await unsentNotes.record(key).delete(transaction)
    }
  }

  /** Runs one transaction with the index, which follows its writes. After a failure the index is made anew. */
  async #write<T>(action: (transaction: KestrumTransaction, index: NoteIndex) => Promise<T>): Promise<T> {
    const database = this.#open()
    try {
      return await database.transaction(async transaction => {
        if (!this.#index) {
          const records = await notes.findImmutableRecords(transaction, new Finder())
          this.#index = new NoteIndex(records, this.#marks(database))
        }
        return action(transaction, this.#index)
      })
    } catch (error) {
      this.#index = undefined
      throw error
    }
  }

  #marks(database: KestrumDatabase): ReadonlySet<number> {
    return new Set(database.getKestrumStore(unsentNotes).currentRecords.map(record => record.key as number))
  }

  #open(): KestrumDatabase {
    if (!this.#database) throw new Error('The notes are not open: await ready() first.')
    return this.#database
  }
}

/**
 * Earlier versions kept the changes that they could not send under the key 0, beside the fetched note. Here 0 means
 * "no record": what stands there goes back to its note, and a change waits for the server.
 */
async function moveRecordZero(database: KestrumDatabase): Promise<void> {
  const zero = notes.record(0)
  const value = await zero.get(database)
  if (!value) return
  await database.transaction(async transaction => {
    const sameNote = new Finder({ filter: Filter.equals('NoteId', value.NoteId) })
    const others = await notes.findImmutableRecords(transaction, sameNote)
    const fetched = value.NoteId ? others.find(({ key }) => key !== 0) : undefined
    if (fetched) {
      const Usn = Math.max(Number(value.Usn ?? 0), Number(fetched.value.Usn ?? 0))
      await notes.record(fetched.key).put(transaction, { ...value, Usn })
      if (!haveSameTexts(fetched.value, value)) await unsentNotes.record(fetched.key).put(transaction, {})
    } else {
      await notes.add(transaction, value)
    }
    await zero.delete(transaction)
  })
}

/** Files of earlier versions don't say how far they got: there, every number came by fetching. */
async function beginProgress(database: KestrumDatabase): Promise<void> {
  if (await progress.get(database)) return
  const [last] = await notes.findImmutableRecords(database, HIGHEST_NUMBER)
  await progress.put(database, { usn: Math.max(0, Number(last?.value.Usn ?? 0)) })
}
