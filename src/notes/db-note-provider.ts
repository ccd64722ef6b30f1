/**
 * The user's notes: kept on this device at once, sent to the notes server when it can be reached, and fetched from
 * it. A sync runs when a screen or a save asks for one, when the network is back, and now and then while something waits.
 */
import { Lock, logger } from '../base'
import type { SnapshotStream } from '../kestrum'
import { device } from '../platform'
import { notesServer } from '../servers'
import type { DbNotes } from './db-notes'
import { copiesOf, isDraft, mayHaveArrived, needsSending, type ServerCopy } from './kept-note'
import type { Note } from './note'
import { NoteRecords, written } from './note-records'
import { NotesApi, type ReceivedNote } from './notes-api'

/**
 * saved: the server has the note. refused: it answered and did not take it. unreachable: no answer came. In both
 * cases the note is kept here and sent again by the next sync. forgotten: the user has signed out meanwhile.
 */
export type SaveResult = 'saved' | 'refused' | 'unreachable' | 'forgotten'

/** Which notes were on their way to the server while its notes were being fetched: a fetch tells nothing of them. */
class Sendings {
  #count = 0
  readonly #ends = new Map<number, number>()
  readonly #lock = new Lock()

  /** Runs all that sends a note, from writing down that it is being sent to writing down the answer. */
  run<T>(key: number, send: () => Promise<T>): Promise<T> {
    return this.#lock.run(async () => {
      this.#ends.set(key, Number.POSITIVE_INFINITY)
      try {
        return await send()
      } finally {
        this.#ends.set(key, ++this.#count)
      }
    })
  }

  /**
   * Merges what has been fetched while nothing is on its way. Before the answer it could not be told whether others have
   * written over a sent text, or whether the server is about to refuse it because of theirs.
   */
  merge(merge: () => Promise<void>): Promise<void> {
    return this.#lock.run(merge)
  }

  /** To be called when the fetch has ended. */
  startFetch(): () => ReadonlySet<number> {
    const start = ++this.#count
    return () => new Set([...this.#ends].filter(([, end]) => end > start).map(([key]) => key))
  }
}

/** What belongs to one user, until the notes are cleared; what comes back later is dropped. */
export class Session {
  isOver = false
  /** One note at a time is on its way to the server, so that none is added twice. */
  readonly sending = new Lock()
  readonly sendings = new Sendings()
}

/** Fetching the server's notes, from one clearing of what was fetched to the next. */
class Fetching {
  isOver = false
  readonly pulling = new Lock()
  end: () => void = () => undefined
  readonly ended = new Promise<false>(resolve => {
    this.end = () => {
      this.isOver = true
      resolve(false)
    }
  })
}

/** After that many refusals of one note something else is wrong than that other devices write into it. */
const MOST_TRIES = 4

export class DbNoteProvider {
  static #shared: DbNoteProvider | undefined

  /** The one of the application. */
  static get instance(): DbNoteProvider {
    DbNoteProvider.#shared ??= new DbNoteProvider()
    return DbNoteProvider.#shared
  }

  readonly #records: NoteRecords
  #session = new Session()
  #fetching = new Fetching()
  #sync: Promise<boolean> | undefined

  constructor(records = new NoteRecords()) {
    this.#records = records
  }

  /** Whoever writes for a user keeps it from the order on: notes are sent and kept as long as it is not over. */
  get session(): Session {
    return this.#session
  }

  /** Opens the local store; everything else waits for it. */
  async ready(): Promise<void> {
    await this.#records.ready()
  }

  /** Writes the notes again when their file has been deleted meanwhile. */
  mend(): Promise<void> {
    return this.#records.mend()
  }

  get isSyncing(): boolean {
    return this.#sync !== undefined
  }

  /** Every note, the newest first, now and after each change. */
  onNotes(): SnapshotStream<DbNotes> {
    return this.#records.onNotes()
  }

  /** How many notes have something that the server lacks. */
  async countWaiting(): Promise<number> {
    await this.ready()
    return (await this.#records.waiting()).length
  }

  /** Whether this device has the note, in whatever state. */
  async holds(note: Note): Promise<boolean> {
    try {
      return (await this.#records.findKept(note)) !== undefined
    } catch (error) {
      logger.warn('The notes of this device cannot be read', error)
      return false
    }
  }

  /** The note as it stands, when the server has all of it. */
  async findSent(note: Note): Promise<Note | undefined> {
    const stored = await this.#records.find(note)
    return stored?.isUnsaved ? undefined : stored
  }

  /**
   * Keeps a note on this device, sends it, and gives it the texts, the id and the number that it has then. Of an open note
   * only what its user has changed since it was `opened` counts; all else may be newer here.
   */
  async sendNote(note: Note, opened?: Note, session = this.#session): Promise<SaveResult> {
    if (session.isOver) return 'forgotten'
    let failure: unknown
    try {
      const keeping = await this.#records.keep(note, opened)
      if (keeping !== 'kept') return keeping === 'same' ? 'saved' : 'forgotten'
    } catch (error) {
      // When the disk is full, say, the note is in memory alone: all the more should the server have it.
      if (note.recordKey === 0) throw error
      failure = error
    }
    const result = await session.sending.run(() => this.#send(note.recordKey, session))
    if (result === 'forgotten') return result
    await this.#adopt(note)
    if (failure && result !== 'saved') throw failure
    return result
  }

  /** Moves a note that is on the server to its present notebook; its texts are not sent. */
  moveNote(note: Note, session = this.#session): Promise<SaveResult> {
    return session.sending.run(async () => {
      const { NotebookId } = note
      for (let tries = 0; ; tries++) {
        const { NoteId, Usn } = note
        await this.#adopt(note)
        if (session.isOver) return 'forgotten'
        note.NotebookId = NotebookId
        // Refused without a change elsewhere, it would be refused again.
        if (tries === MOST_TRIES || (tries > 0 && note.NoteId === NoteId && note.Usn === Usn))
          return 'refused'
        const reply = await NotesApi.changeNotebookId(note)
        if (session.isOver) return 'forgotten'
        if (reply.saved) {
          await written(this.#records.refile(note.recordKey, reply))
          Object.assign(note, { NotebookId: reply.NotebookId, Usn: reply.Usn })
          return 'saved'
        }
        if (!reply.answered) return 'unreachable'
        if (!(await this.#pull())) return 'refused'
      }
    })
  }

  /**
   * Deletes a note with all its doubles, on the server and here. Without an answer the note stays, and so does one that
   * the server keeps: the result is then false. A draft that was never sent is only here.
   */
  removeNote(note: Note): Promise<boolean> {
    const session = this.#session
    return session.sending.run(async () => {
      const stored = await this.#records.findKept(note)
      if (session.isOver) return false
      if (stored && isDraft(stored.note) && !mayHaveArrived(stored.note)) {
        return this.#records.delete(stored)
      }
      /** Copies that the server neither deleted nor listed. */
      const missing = new Set<string>()
      for (let tries = 0; tries < MOST_TRIES; tries++) {
        // What has come to the server by now goes, too: later changes, doubles, and a draft whose answer was lost.
        if (!(await this.#pull())) return false
        const present = await this.#records.findKept(note)
        if (session.isOver) return false
        if (!present) return true
        const copies = copiesOf(present.note)
        let deleted = 0
        for (const copy of copies) {
          const state = await deleteCopy(copy)
          if (state === 'there' || session.isOver) return false
          if (state === 'unknown' && !missing.has(copy.NoteId)) missing.add(copy.NoteId)
          else deleted++
        }
        if (deleted < copies.length) continue
        if (await this.#records.delete(present)) return true
      }
      return false
    })
  }

  /**
   * Sends what waits here, then fetches what is new on the server. Called while a sync runs, it joins that one. Tells
   * whether everything new is here: it is not when no answer came.
   */
  syncAll(): Promise<boolean> {
    if (this.#sync) return this.#sync
    const fetching = this.#fetching
    const sync = Promise.race([this.#runSync(this.#session, fetching), fetching.ended])
      .catch(error => {
        logger.error('【同步】同步信息错误退出', error)
        return false
      })
      .finally(() => {
        if (this.#sync === sync) this.#sync = undefined
      })
    this.#sync = sync
    return sync
  }

  /**
   * The same for what must not wait any longer. A sync that runs already may have begun without the network: then another
   * one follows.
   */
  async syncNow(): Promise<boolean> {
    const isJoined = this.isSyncing
    return (await this.syncAll()) || (isJoined && this.syncAll())
  }

  /** Deletes all notes of this device, drafts too: for the user who leaves. */
  async clearAllNotes(): Promise<void> {
    this.#session.isOver = true
    this.#session = new Session()
    await this.#clear(() => this.#records.clearAll())
  }

  /** Frees the room of notes that can be fetched again; what the server does not have stays. */
  async clearFetchedNotes(): Promise<void> {
    await this.#clear(() => this.#records.clearFetched())
  }

  /** Ends the running fetch. The next one waits for the clearing, which would delete what it brings. */
  async #clear(clear: () => Promise<void>): Promise<void> {
    this.#fetching.end()
    this.#fetching = new Fetching()
    this.#sync = undefined
    const clearing = clear()
    await this.#fetching.pulling.run(() => clearing)
  }

  async #runSync(session: Session, fetching: Fetching): Promise<boolean> {
    await this.ready()
    if (!notesServer.apiToken) return false
    const keys = await this.#records.waiting()
    logger.info(`【同步】草稿箱内容数: ${keys.length}`)
    for (const key of keys) {
      const result = await session.sending.run(() => this.#sendWaiting(key, session))
      if (fetching.isOver || result === 'unreachable') return false
    }
    if (!(await this.#pull(fetching))) return false
    for (const key of await this.#records.doubled())
      await session.sending.run(() => this.#removeDoubles(key, session))
    logger.info('【同步】完成信息同步！')
    return true
  }

  async #sendWaiting(key: number, session: Session): Promise<SaveResult> {
    const note = session.isOver ? undefined : await this.#records.get(key)
    if (!note) return 'saved'
    const result = await this.#send(key, session)
    logger.info(`【同步】保存草稿箱笔记${result === 'saved' ? '成功' : '失败'}: ${note.Title}`)
    return result
  }

  /** Sends what the record holds and the server lacks. */
  async #send(key: number, session: Session): Promise<SaveResult> {
    if (session.isOver) return 'forgotten'
    // Sent once more, a note would be there twice, and an older text might replace a later one.
    if ((await this.#records.mayHaveArrived(key)) && !(await this.#pull())) return 'unreachable'
    let last: Note | undefined
    for (let tries = 0; tries < MOST_TRIES; tries++) {
      const stored = await this.#records.get(key)
      // Refused without a change elsewhere, it would be refused again.
      if (last && stored?.NoteId === last.NoteId && stored.Usn === last.Usn)
        return stored.hasUnsentChanges ? 'refused' : 'saved'
      if (session.isOver) return 'forgotten'
      const sent = await session.sendings.run(key, async () => {
        const sending = await this.#records.startSending(key)
        if (!sending || session.isOver) return undefined
        const wasOffline = isOffline()
        const reply = await NotesApi.saveNote(sending.note)
        if (session.isOver) return undefined
        if (reply.saved) await written(this.#records.accept(sending, reply))
        else if (reply.refused) await written(this.#records.refuse(sending))
        else if (!reply.answered && wasOffline && isOffline()) await written(this.#records.withdraw(sending))
        return { sending, reply }
      })
      if (session.isOver) return 'forgotten'
      if (!sent || sent.reply.saved) return 'saved'
      const { sending, reply } = sent
      if (!reply.answered) return 'unreachable'
      // Changed or deleted elsewhere, or stored already: a request can arrive twice.
      if (!sending.note.isOnServer) return 'refused'
      if (!(await this.#pull())) return 'refused'
      last = sending.note
    }
    return 'refused'
  }

  /** Leaves one record of a note on the server, as soon as that one has all texts. */
  async #removeDoubles(key: number, session: Session): Promise<void> {
    if ((await this.#send(key, session)) !== 'saved') return
    const note = await this.#records.kept(key)
    if (!note || needsSending(note)) return
    for (const copy of copiesOf(note).slice(1)) {
      if (session.isOver || (await deleteCopy(copy)) !== 'gone') return
      await written(this.#records.loseCopy(key, copy.NoteId))
    }
  }

  /** Gives the note the texts, the id and the number that its record has by now. */
  async #adopt(note: Note): Promise<void> {
    const stored = await this.#records.find(note)
    if (!stored) return
    const { NoteId, Usn, recordKey, hasUnsentChanges } = stored
    const { NotebookId, Title, PaipanAnswer, PaipanFeedback, AIJiepanId, PaipanCustomers } = stored
    Object.assign(note, { NoteId, Usn, recordKey, hasUnsentChanges })
    Object.assign(note, { NotebookId, Title, PaipanAnswer, PaipanFeedback, AIJiepanId, PaipanCustomers })
  }

  /** Fetches page after page until an empty one; false when the server stopped answering or the user left. */
  #pull(fetching = this.#fetching): Promise<boolean> {
    const { sendings } = this.#session
    return fetching.pulling.run(async () => {
      const stillSending = sendings.startFetch()
      for (;;) {
        if (fetching.isOver) return false
        const usn = this.#records.pulledUsn
        logger.info(`【同步】同步信息 from usn: ${usn}`)
        const page = await NotesApi.getSyncNotes(usn)
        if (fetching.isOver || !page) return false
        logger.info(`【同步】同步信息条数: ${page.length}`)
        if (page.length > 0) await sendings.merge(() => this.#records.merge(page, () => fetching.isOver))
        if (fetching.isOver) return false
        // A page that leads no further would come again and again.
        if (this.#records.pulledUsn === usn) {
          await written(this.#records.endFetch(stillSending))
          return true
        }
      }
    })
  }
}

const isOffline = (): boolean => !device().connectivity.isOnline()

/**
 * Deletes one of the server's records. A refusal is no deletion: what stands there with the same number is still there.
 * Otherwise it is unknown until the next fetch whether it has been changed or deleted elsewhere.
 */
async function deleteCopy({ NoteId, Usn }: ServerCopy): Promise<'gone' | 'there' | 'unknown'> {
  const reply = await NotesApi.deleteNote({ NoteId, Usn })
  if (!reply) return 'there'
  if (reply.Ok !== false) return 'gone'
  const listed = await NotesApi.getSyncNotes(Usn - 1)
  const isThere = ({ note, isDeleted }: ReceivedNote) =>
    note.NoteId === NoteId && note.Usn === Usn && !isDeleted
  return !listed || listed.some(isThere) ? 'there' : 'unknown'
}
