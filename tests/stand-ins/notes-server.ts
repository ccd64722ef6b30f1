/**
 * A stand-in for the notes server: notes, notebooks and tags of each account with their update sequence numbers,
 * deleted ones included, so that every device learns of a deletion.
 */
import { randomBytes } from 'node:crypto'
import { addAccountRoutes, type SafeTokenOptions } from './account-routes'
import type { Accounts } from './accounts'
import { type Request, StandIn, type StandInOptions } from './stand-in'

/**
 * A deleted entry stays in its list with `IsDeleted` set and a new `Usn`; taking it out would
 * leave other devices without word of the deletion.
 */
type Entry = Record<string, unknown> & { Usn: number; IsDeleted?: boolean }
export type StoredNote = Entry & { NoteId: string }
export type StoredNotebook = Entry & { NotebookId: string; Title: string }
export type StoredTag = Entry & { TagId: string; Tag: string }

/** What one account keeps on the server; `Usn` is the number of its last change. */
export interface NotesAccount {
  Usn: number
  notes: StoredNote[]
  notebooks: StoredNotebook[]
  tags: StoredTag[]
}

export interface NotesServerOptions extends StandInOptions, SafeTokenOptions {
  /** Makes the ids of notes; by chance when left out. */
  readonly newNoteId?: () => string
  /** Titles of the notebooks that a new account begins with. */
  readonly notebooks?: readonly string[]
}

const REFUSED = { Ok: false, Msg: 'NOTLOGIN' }
const CONFLICT = { Ok: false, Msg: 'conflict' }
const NOT_FOUND = { Ok: false, Msg: 'notExists' }

const TEXT_FIELDS = [
  'NotebookId',
  'Title',
  'Content',
  'PaipanAnswer',
  'PaipanFeedback',
  'CreatedTime',
  'DateCity',
]
const NUMBER_FIELDS = [
  'PaipanType',
  'PaipanTypeBaoshu',
  'LiuRenYuejiang',
  'LiuRenGuirenType',
  'LiuRenShehaiType',
  'GuirenMethod',
  'AIJiepanId',
]
const LIST_FIELDS = ['Tags', 'PaipanTypeDate', 'PaipanTypeSizhu', 'PaipanCustomers']
/**
 * The fields that updateNote may alter; others in its form, such as `Content` or `Tags`, are
 * ignored. A name here has effect only if it also stands in one of the three lists above, because
 * `readNote` drops the rest.
 */
const CHANGEABLE = ['NotebookId', 'Title', 'PaipanAnswer', 'PaipanFeedback', 'AIJiepanId', 'PaipanCustomers']

export class NotesServer extends StandIn {
  readonly #accounts: Record<string, NotesAccount>
  readonly #options: NotesServerOptions
  readonly accounts: Accounts

  constructor(options: NotesServerOptions = {}) {
    super(options)
    this.#options = options
    this.#accounts = this.load<Record<string, NotesAccount>>('notes', {})
    this.accounts = addAccountRoutes(this, options)
    this.accounts.onRemoved(({ name }) => {
      delete this.#accounts[name]
      this.save('notes', this.#accounts)
    })
    this.#addNoteRoutes()
    this.#addListRoutes('notebook', 'getSyncNotebooks', account => account.notebooks)
    this.#addListRoutes('tag', 'getSyncTags', account => account.tags)
    this.#addNotebookRoutes()
    this.on('GET', '/api/apiconfig/getAppVersion', () => ({ version: '1.4.21' }))
    this.on('GET', '/api/apievent/reportEvent', () => ({ Ok: true }))
  }

  /** The account's data as it stands; tests may read and change it. */
  account(name: string): NotesAccount {
    // The data is made when a name is first asked for. Each first notebook takes a number, so with
    // the single default one the account starts at `Usn` 1 and its first note gets 2.
    const known = this.#accounts[name]
    if (known) return known
    const account: NotesAccount = { Usn: 0, notes: [], notebooks: [], tags: [] }
    this.#accounts[name] = account
    for (const title of this.#options.notebooks ?? ['我的记录']) addNotebook(account, title)
    // Saved here because the first request may be a GET, after which `#route` does not save.
    this.save('notes', this.#accounts)
    return account
  }

  /** A new token for the account of that name, which is made when there is none. */
  signIn(name: string): string {
    return this.accounts.signIn(this.accounts.find(name) ?? this.accounts.add(name))
  }

  /** Puts a note on the server as if another device had sent it. */
  addNote(name: string, fields: Record<string, unknown>): StoredNote {
    const account = this.account(name)
    const NoteId = (this.#options.newNoteId ?? newId)()
    // `NoteId`, `UserId` and `Usn` follow the spread and so override fields of the same name.
    // Saving is left to the route that calls this.
    const note = { ...fields, NoteId, UserId: name, Usn: ++account.Usn }
    account.notes.push(note)
    return note
  }

  /**
   * Registers a route that needs an account. The token may come in the query or in the form, the
   * query first; without a known one the handler does not run. The handler must finish its changes
   * before it returns, since the data is saved right after it for every method but GET.
   */
  #route(
    method: string,
    path: string,
    handle: (account: NotesAccount, request: Request, name: string) => unknown,
  ) {
    this.on(method, path, request => {
      const token = request.query.get('token') ?? formOf(request).get('token') ?? ''
      const name = this.accounts.ofToken(token)?.name
      if (!name) return REFUSED
      const answer = handle(this.account(name), request, name)
      if (method !== 'GET') this.save('notes', this.#accounts)
      return answer
    })
  }

  #addNoteRoutes(): void {
    // Answers one page in the order of the changes, so a client can go on from the last `Usn` it
    // received: with notes at 3, 5 and 9, `afterUsn` 3 and `maxEntry` 1 bring the note at 5. A
    // missing or zero `maxEntry` means 200. Deleted notes are cut down to what a device needs to
    // remove its copy.
    this.#route('GET', '/api/note/getSyncNotes', ({ notes }, { query }) =>
      changedAfter(notes, Number(query.get('afterUsn')))
        .slice(0, Number(query.get('maxEntry')) || 200)
        .map(note => (note.IsDeleted ? { NoteId: note.NoteId, Usn: note.Usn, IsDeleted: true } : note)),
    )
    this.#route('POST', '/api/note/AddNote', (_account, request, name) => {
      const { NoteId, NotebookId, Usn } = this.addNote(name, readNote(formOf(request)))
      return { Ok: true, NoteId, NotebookId, Usn }
    })
    this.#route('POST', '/api/note/updateNote', (account, request) => {
      const form = formOf(request)
      const note = account.notes.find(entry => entry.NoteId === form.get('NoteId') && !entry.IsDeleted)
      if (!note) return NOT_FOUND
      // The client must name the number it last saw; a different one means that the note has
      // changed since. A missing number counts as 0 and conflicts too, as numbers begin at 1.
      if (Number(form.get('Usn')) !== note.Usn) return CONFLICT
      const changes = Object.entries(readNote(form)).filter(([key]) => CHANGEABLE.includes(key))
      // Only fields present in the form are written, the others keep their values. The new `Usn`
      // makes the change appear in the next sync of other devices.
      Object.assign(note, Object.fromEntries(changes), { Usn: ++account.Usn })
      return { Ok: true, NoteId: note.NoteId, NotebookId: note.NotebookId, Usn: note.Usn }
    })
    // The form names here are `noteId` and `usn`, with small first letters, unlike `NoteId` and
    // `Usn` in updateNote.
    this.#route('POST', '/api/note/deleteTrash', (account, request) => {
      const form = formOf(request)
      return remove(
        account,
        account.notes.find(note => note.NoteId === form.get('noteId')),
        form.get('usn'),
      )
    })
  }

  /**
   * Unlike notes, these lists come without paging, and deleted entries come whole. `listOf` is
   * called for each request, so it reads the list as it is then.
   */
  #addListRoutes(kind: string, operation: string, listOf: (account: NotesAccount) => Entry[]): void {
    this.#route('GET', `/api/${kind}/${operation}`, (account, { query }) =>
      changedAfter(listOf(account), Number(query.get('afterUsn'))),
    )
  }

  #addNotebookRoutes(): void {
    const find = (account: NotesAccount, form: URLSearchParams) =>
      account.notebooks.find(
        ({ NotebookId, IsDeleted }) => NotebookId === form.get('notebookId') && !IsDeleted,
      )
    this.#route('POST', '/api/notebook/addNotebook', (account, request) => ({
      Ok: true,
      ...addNotebook(account, formOf(request).get('title') ?? ''),
    }))
    this.#route('POST', '/api/notebook/updateNotebook', (account, request) => {
      const form = formOf(request)
      const notebook = find(account, form)
      if (!notebook) return NOT_FOUND
      if (Number(form.get('usn')) !== notebook.Usn) return CONFLICT
      Object.assign(notebook, { Title: form.get('title'), Usn: ++account.Usn })
      return { Ok: true, ...notebook }
    })
    this.#route('POST', '/api/notebook/deleteNotebook', (account, request) => {
      const form = formOf(request)
      const notebook = find(account, form)
      const answer = remove(account, notebook, form.get('usn'))
      // The notes go only after the notebook itself has been deleted; on a conflict they stay.
      // Each takes a number of its own: from account `Usn` 10, the notebook gets 11 and its two
      // notes 12 and 13. Passing a note's own `Usn` satisfies the conflict check in `remove`.
      if (answer.Ok) {
        for (const note of account.notes) {
          if (note.NotebookId === notebook?.NotebookId && !note.IsDeleted)
            remove(account, note, String(note.Usn))
        }
      }
      return answer
    })
  }
}

export const startNotesServer = (options?: NotesServerOptions): Promise<NotesServer> =>
  new NotesServer(options).start()

const newId = (): string => randomBytes(12).toString('hex')

/**
 * The entry at `usn` itself is left out, as the client has it already; a missing `afterUsn`
 * arrives as 0 and brings everything. `filter` makes a new array, so sorting does not disturb the
 * stored order.
 */
function changedAfter<T extends Entry>(entries: readonly T[], usn: number): T[] {
  return entries.filter(entry => entry.Usn > usn).sort((a, b) => a.Usn - b.Usn)
}

function addNotebook(account: NotesAccount, title: string): StoredNotebook {
  const Usn = ++account.Usn
  const CreatedTime = new Date().toISOString()
  const notebook = { NotebookId: newId(), Seq: -1, Title: title, Usn, IsDeleted: false, CreatedTime }
  account.notebooks.push(notebook)
  return notebook
}

/**
 * Marks the entry instead of taking it out. A missing or already deleted entry is reported before
 * the numbers are compared, so deleting twice gives "notExists", not "conflict". Neither refusal
 * uses up a number.
 */
function remove(account: NotesAccount, entry: Entry | undefined, usn: string | null): { Ok: boolean } {
  if (!entry || entry.IsDeleted) return NOT_FOUND
  if (Number(usn) !== entry.Usn) return CONFLICT
  Object.assign(entry, { IsDeleted: true, Usn: ++account.Usn })
  return { Ok: true }
}

const formOf = (request: Request): URLSearchParams => new URLSearchParams(request.bytes.toString('utf8'))

/** The fields of a form as the server keeps them: numbers as numbers, lists however the form spells them. */
function readNote(form: URLSearchParams): Record<string, unknown> {
  const note: Record<string, unknown> = {}
  // An empty text is kept, so an update can clear a title. An empty number or "null" is left out
  // below, so an update leaves the old number standing.
  for (const key of TEXT_FIELDS) if (form.has(key)) note[key] = form.get(key)
  for (const key of NUMBER_FIELDS) {
    const value = form.get(key)
    if (value && value !== 'null') note[key] = Number(value)
  }
  for (const key of LIST_FIELDS) {
    // Three spellings are understood: `Tags=a&Tags=b`, `Tags[0]=a&Tags[1]=b` and a single
    // `Tags=["a","b"]`. The bracket in the prefix keeps out longer names that merely begin with
    // the key.
    const entries = [...form]
      .filter(([name]) => name === key || name.startsWith(`${key}[`))
      .map(entry => entry[1])
    // A list that is not in the form stays out of the note, so an update does not touch it. One
    // sent as a single empty value passes here and becomes an empty list.
    if (entries.length === 0) continue
    const list =
      entries.length === 1 && entries[0].startsWith('[') ? (JSON.parse(entries[0]) as unknown[]) : entries
    // Holds for `PaipanTypeDate` and `PaipanTypeSizhu`. Empty and "null" values are dropped before
    // the conversion, as they would turn into 0 and NaN: "3", "null", "5" become [3, 5].
    const isNumeric = key.startsWith('PaipanType')
    note[key] = list
      .filter(value => value !== '' && value !== 'null')
      .map(value => (isNumeric ? Number(value) : value))
  }
  return note
}
