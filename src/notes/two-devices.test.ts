/** Two devices and the server, through saves, edits, deletions, lost answers and restarts. */
import { setTimeout } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type NotesServer, startNotesServer } from '../../tests/stand-ins/notes-server'
import { DatabaseFactoryIo } from '../kestrum'
import { useDevice } from '../platform'
import { MemoryFiles, RecordingDevice } from '../platform/recording'
import { notesServer } from '../servers'
import { DbNoteProvider } from './db-note-provider'
import { Note } from './note'
import { createdTimeNow } from './note-moment'
import { NoteRecords } from './note-records'

let server: NotesServer

beforeEach(async () => {
  server = await startNotesServer()
  notesServer.url = server.address
  notesServer.apiToken = server.signIn('user')
})
afterEach(() => server.stop())

/** One phone: its files outlive the end of the application. */
class Phone {
  device = new RecordingDevice()
  provider!: DbNoteProvider

  async start(): Promise<this> {
    useDevice(this.device)
    this.provider = new DbNoteProvider(new NoteRecords(new DatabaseFactoryIo(this.device.files)))
    await this.provider.ready()
    return this
  }

  /** Ends the application in the midst of an action: what it had not written by then is gone. */
  async killDuring(action: Promise<unknown>, afterMilliseconds: number): Promise<void> {
    await setTimeout(afterMilliseconds)
    const files = new MemoryFiles()
    for (const [path, bytes] of (this.device.files as MemoryFiles).contents) files.contents.set(path, bytes)
    await action
    const now = this.device.clock.now()
    this.device = new RecordingDevice({ files })
    this.device.clock.set(now)
    await this.start()
  }

  notes(): Promise<readonly Note[]> {
    return this.provider.onNotes().first()
  }

  async titles(): Promise<string[]> {
    return (await this.notes()).map(note => `${note.Title}|${note.PaipanAnswer}`).sort()
  }

  newNote(title: string): Note {
    useDevice(this.device)
    this.device.clock.advance(1234)
    return Object.assign(new Note(), { Title: title, NotebookId: 'n1', CreatedTime: createdTimeNow() })
  }
}

const titlesOnServer = () =>
  server
    .account('user')
    .notes.filter(note => !note.IsDeleted)
    .map(note => `${note.Title}|${note.PaipanAnswer}`)
    .sort()

/** The same numbers in every run, so that a failing run can be repeated. */
function randomNumbers(seed: number): (limit: number) => number {
  let state = seed
  return limit => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0
    return Math.floor((state / 2 ** 32) * limit)
  }
}

test.each([11, 22, 30, 62])('both devices and the server end with the same notes (run %i)', async seed => {
  const random = randomNumbers(seed)
  const phones = [await new Phone().start(), await new Phone().start()]
  phones[1].device.clock.advance(500_000)
  /** Titles are never changed: a title that is gone without a deletion is a lost note. */
  const alive = new Set<string>()
  /** Who wrote into a note, and what was written last. */
  const written = new Map<string, { readonly writers: Set<Phone>; answer: string }>()
  let count = 0

  for (let step = 0; step < 250; step++) {
    const phone = phones[random(2)]
    useDevice(phone.device)
    if (random(4) === 0) {
      const kind = (['refuse', 'lose', 'lose', 'status', 'nonsense'] as const)[random(5)]
      server.fail({ kind, status: 502, after: random(3), times: 1 + random(3) })
    }
    const notes = await phone.notes()
    const note = notes[random(notes.length)]?.copy()
    const action = random(10)
    if (action < 3 || !note) {
      const title = `note ${++count}`
      alive.add(title)
      const added = phone.newNote(title)
      await Promise.all([phone.provider.syncAll(), phone.provider.sendNote(added)])
    } else if (action < 6) {
      const answer = `answer ${step}`
      note.PaipanAnswer = answer
      const writers = written.get(note.Title!)?.writers ?? new Set()
      written.set(note.Title!, { writers: writers.add(phone), answer })
      // Two saves at once, as from two quick taps, while a sync runs.
      const { provider } = phone
      await Promise.all([provider.sendNote(note.copy()), provider.syncAll(), provider.sendNote(note)])
    } else if (action < 7) {
      // Even without an answer the server may have deleted it.
      alive.delete(note.Title!)
      await phone.provider.removeNote(note)
    } else if (action < 8) {
      const title = `note ${++count}`
      await phone.killDuring(phone.provider.sendNote(phone.newNote(title)), random(6))
      // Killed early enough, the note had not been kept yet; but it must not be there twice.
    } else {
      await Promise.all([phone.provider.syncAll(), phone.provider.syncAll()])
    }
  }

  server.healAll()
  for (const phone of [...phones, ...phones, ...phones]) {
    useDevice(phone.device)
    expect(await phone.provider.syncAll()).toBe(0)
  }
  const onServer = titlesOnServer()
  expect(await phones[0].titles()).toEqual(onServer)
  expect(await phones[1].titles()).toEqual(onServer)
  const titles = onServer.map(text => text.split('|')[0])
  expect(titles).toEqual([...new Set(titles)])
  expect([...alive].filter(title => !titles.includes(title))).toEqual([])
  // Of two who write into one note, one is the last. What a single one wrote is never lost.
  for (const [title, { writers, answer }] of written) {
    if (writers.size === 1 && titles.includes(title)) expect(onServer).toContain(`${title}|${answer}`)
  }
})
