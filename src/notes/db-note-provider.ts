/**
 * The user's notes: kept on this device at once, sent to the notes server when it can be reached, and fetched from
 * it. There is no timer: a sync runs when a screen or a save asks for one.
 */
import { Lock, logger } from '../base'
import type { SnapshotStream } from '../kestrum'
import { notesServer } from '../servers'
import type { DbNotes } from './db-notes'
import type { Note } from './note'
import { NoteRecords } from './note-records'
import { API } from './notes-api'

/**
 * saved: the server has the note. refused: it answered and did not take it. unreachable: no answer came. In both
 * cases the note is kept here and sent again by the next sync. forgotten: the user has signed out meanwhile.
 */
export type SaveResult = 'saved' | 'refused' | 'unreachable' | 'forgotten'

/**
 * Which drafts the server may have although no acceptance arrived here: those whose sending did not end well, and
 * those of earlier runs, until everything new has been fetched.
 */
class Attempts {
  #count = 0
  #fetchedAt = 0
  readonly #last = new Map<number, number>()

  addNew(key: number): void {
    this.#last.set(key, -1)
  }
  addAttempt(key: number): void {
    this.#last.set(key, ++this.#count)
  }
  /** To be called when the fetch has ended well. */
  startFetch(): () => void {
    const start = ++this.#count
    return () => {
      this.#fetchedAt = start
    }
  }
  mayHaveArrived(key: number): boolean {
    return (this.#last.get(key) ?? 0) >= this.#fetchedAt
  }
}

/** The time from one clearing of the notes to the next; what belongs to an ended one is dropped. */
class Session {
  isOver = false
  readonly pulling = new Lock()
  readonly attempts = new Attempts()
  /** The last sync has fetched everything that is new on the server. */
  isUpToDate = false
  end: () => void = () => undefined
  readonly ended = new Promise<void>(resolve => {
    this.end = () => {
      this.isOver = true
      resolve()
    }
  })
  /** One note at a time is on its way to the server, so that none is added twice. */
  readonly sending: Lock

  constructor(sending = new Lock()) {
    this.sending = sending
  }
}

export class DbNoteProvider {
  static #shared: DbNoteProvider | undefined

  /** The one of the application. */
  static get instance(): DbNoteProvider {
    DbNoteProvider.#shared ??= new DbNoteProvider()
    return DbNoteProvider.#shared
  }

  readonly #records: NoteRecords
  #session = new Session()
  #sync: Promise<number> | undefined

  constructor(records = new NoteRecords()) {
    this.#records = records
  }

  /** Opens the local store; everything else needs it open. */
  async ready(): Promise<void> {
    await this.#records.ready()
  }

  get isSyncing(): boolean {
    return this.#sync !== undefined
  }

  /** Whether the last sync has fetched everything that is new on the server; it has not when no answer came. */
  get isUpToDate(): boolean {
    return this.#session.isUpToDate
  }

  /** Every note, the newest first, now and after each change. */
  onNotes(): SnapshotStream<DbNotes> {
    return this.#records.onNotes()
  }

  /** Keeps a note on this device, sends it, and gives it the server's id and number. */
  async sendNote(note: Note): Promise<SaveResult> {
    const session = this.#session
    // Kept once and gone since, it may have been sent before the user left.
    const wasKept = note.recordKey > 0
    let failure: unknown
    try {
      if ((await this.#records.keep(note)) && !wasKept) session.attempts.addNew(note.recordKey)
    } catch (error) {
      // When the disk is full, say, the note is in memory alone: all the more should the server have it.
      if (note.recordKey === 0) throw error
      failure = error
    }
    const result = await session.sending.run(async () => {
      if (session.isOver) return 'forgotten'
      await this.#adoptIds(note)
      return this.#send(note, session)
    })
    if (failure && (result === 'refused' || result === 'unreachable')) throw failure
    return result
  }

  /** Moves a note that is on the server to its present notebook; its texts are not sent. */
  moveNote(note: Note): Promise<SaveResult> {
    const session = this.#session
    return session.sending.run(async () => {
      if (session.isOver) return 'forgotten'
      await this.#adoptIds(note)
      let reply = await API.changeNotebookId(note)
      if (!reply.saved && reply.answered && (await this.#renewNumber(note, session))) {
        reply = await API.changeNotebookId(note)
      }
      if (session.isOver) return 'forgotten'
      if (!reply.saved) return reply.answered ? 'refused' : 'unreachable'
      await written(this.#records.refile(note, reply))
      Object.assign(note, { NotebookId: reply.NotebookId, Usn: reply.Usn })
      return 'saved'
    })
  }

  /**
   * Deletes a note on the server and here. Without an answer the note stays, and the result is false. A draft is
   * only here.
   */
  removeNote(note: Note): Promise<boolean> {
    const session = this.#session
    return session.sending.run(async () => {
      if (session.isOver) return false
      if (await this.#adoptIds(note)) {
        let reply = await API.deleteNote(note)
        if (reply?.Ok === false) {
          // Changed elsewhere, gone already, or not to be had: all that is new must be here to tell.
          if (!(await this.#pull(session))) return false
          const { Usn } = note
          if ((await this.#adoptIds(note)) && note.Usn !== Usn) {
            reply = await API.deleteNote(note)
            if (reply?.Ok === false) return false
          }
        }
        if (!reply || session.isOver) return false
      }
      await this.#records.delete(note.recordKey)
      return true
    })
  }

  /**
   * Sends what waits here, then fetches what is new on the server. Called while a sync runs, it joins that one.
   * Gives 0 when the sync has ended, though the server may not have answered, and -1 after an error.
   */
  syncAll(): Promise<number> {
    if (this.#sync) return this.#sync
    const session = this.#session
    const sync = Promise.race([this.#runSync(session), session.ended])
      .then(
        () => 0,
        error => {
          logger.error('【同步】同步信息错误退出', error)
          return -1
        },
      )
      .finally(() => {
        if (this.#sync === sync) this.#sync = undefined
      })
    this.#sync = sync
    return sync
  }

  /** Deletes all notes of this device, drafts too: for the user who leaves. */
  async clearAllNotes(): Promise<void> {
    this.#startSession()
    await this.#records.clearAll()
  }

  /** Frees the room of notes that can be fetched again; what the server does not have stays. */
  async clearFetchedNotes(): Promise<void> {
    this.#startSession(this.#session.sending)
    await this.#records.clearFetched()
  }

  #startSession(sending?: Lock): void {
    this.#session.end()
    this.#session = new Session(sending)
    this.#sync = undefined
  }

  async #runSync(session: Session): Promise<void> {
    session.isUpToDate = false
    await this.ready()
    if (!notesServer.apiToken) return
    const keys = await this.#records.waiting()
    logger.info(`【同步】草稿箱内容数: ${keys.length}`)
    for (const key of keys) {
      const result = await session.sending.run(() => this.#sendWaiting(key, session))
      if (session.isOver || result === 'unreachable') return
    }
    session.isUpToDate = await this.#pull(session)
    if (session.isUpToDate) logger.info('【同步】完成信息同步！')
  }

  async #sendWaiting(key: number, session: Session): Promise<SaveResult> {
    const note = session.isOver ? undefined : await this.#records.get(key)
    if (!note) return 'saved'
    const result = await this.#send(note, session)
    logger.info(`【同步】保存草稿箱笔记${result === 'saved' ? '成功' : '失败'}: ${note.Title}`)
    return result
  }

  async #send(note: Note, session: Session): Promise<SaveResult> {
    if (!note.isOnServer && session.attempts.mayHaveArrived(note.recordKey)) {
      // Adding it again would double it.
      if (!(await this.#pull(session))) return 'unreachable'
      await this.#adoptIds(note)
    }
    if (note.isOnServer && !note.hasUnsentChanges) return 'saved'
    const sent = note.copy()
    if (!sent.isOnServer) await written(this.#records.keepAttempt(sent))
    if (session.isOver) return 'forgotten'
    let reply = await API.saveNote(sent)
    if (!reply.saved && reply.answered && sent.isOnServer && (await this.#renewNumber(sent, session))) {
      reply = await API.saveNote(sent)
    }
    session.attempts.addAttempt(note.recordKey)
    if (session.isOver) return 'forgotten'
    if (!reply.saved) return reply.answered ? 'refused' : 'unreachable'
    await written(this.#records.settle(sent, reply))
    await this.#adoptIds(note)
    note.NotebookId = reply.NotebookId
    return 'saved'
  }

  /** After a refusal: fetches, and tells whether the note has another number now or is no more on the server. */
  async #renewNumber(note: Note, session: Session): Promise<boolean> {
    const before = note.Usn
    await this.#pull(session)
    if (session.isOver) return false
    await this.#adoptIds(note)
    return note.Usn !== before
  }

  /** Takes the id and number that the local record has by now, and tells whether the server has the note. */
  async #adoptIds(note: Note): Promise<boolean> {
    const stored = await this.#records.find(note)
    if (stored) {
      const { NoteId, Usn, hasUnsentChanges, recordKey } = stored
      Object.assign(note, { NoteId, Usn, hasUnsentChanges, recordKey })
    }
    return note.isOnServer
  }

  /** Fetches page after page until an empty one; false when the server stopped answering or the user left. */
  #pull(session: Session): Promise<boolean> {
    return session.pulling.run(async () => {
      const endFetch = session.attempts.startFetch()
      let usn = await this.#records.pulledUsn()
      for (;;) {
        if (session.isOver) return false
        logger.info(`【同步】同步信息 from usn: ${usn}`)
        const page = await API.getSyncNotes(usn)
        if (session.isOver || !page) return false
        logger.info(`【同步】同步信息条数: ${page.length}`)
        const next = Math.max(usn, ...page.map(({ note }) => note.Usn ?? 0))
        if (page.length > 0) await this.#records.merge(page)
        if (session.isOver) return false
        // A page that leads no further would come again and again.
        if (next === usn) {
          endFetch()
          return true
        }
        await this.#records.setPulledUsn(next)
        usn = next
      }
    })
  }
}

/**
 * For what must not keep a note from the server, or is done there already. Should the file refuse it, memory has it all
 * the same, and the next write brings the file up to date.
 */
async function written(change: Promise<void>): Promise<void> {
  try {
    await change
  } catch (error) {
    logger.error('The state of a request could not be written to the file', error)
  }
}
