/** The state behind the notes list: the notes of this device, the results of the search, and the tags. */
import { Bloc, type Emit, logger, SECOND } from '../base'
import { device } from '../platform'
import { notesServer } from '../servers'
import { DbNoteProvider } from './db-note-provider'
import type { DbNotes } from './db-notes'
import type { Note } from './note'
import { passesTypeFilter, SearchParam, type TagBean } from './notebook'
import { cachedTags, cacheTags } from './notebook-cache'
import { API } from './notes-api'
import { NOTE_TYPE_FILTERS } from './paipan-type'

export abstract class NoteEvent {
  /** Keeps events apart from other objects. */
  readonly kind = 'note'
}
/** Shows what is here, syncs, and shows what came. */
export class InitNotesEvent extends NoteEvent {}
/** Like `InitNotesEvent`, without the tags, and it tells when the sync failed. */
export class RefreshNotesEvent extends NoteEvent {}
/** Shows what is here, without a sync. */
export class RefreshCurrentNotesEvent extends NoteEvent {}
/** Begins anew, for another user. */
export class ForgetNotesEvent extends NoteEvent {}

abstract class CriteriaEvent extends NoteEvent {
  readonly searchParam: SearchParam
  constructor(searchParam: SearchParam) {
    super()
    this.searchParam = searchParam
  }
}
export class SearchNotesEvent extends CriteriaEvent {}
export class UpdateSearchParamEvent extends CriteriaEvent {}

export interface NoteState {
  /** The newest first. */
  readonly notes: DbNotes
  readonly searchResults: DbNotes
  readonly tags: readonly TagBean[]
  readonly isLoading: boolean
  /** Of the last step alone. */
  readonly error?: string
  readonly searchParam: SearchParam
  readonly syncFailed: boolean
}

const START: NoteState = {
  notes: [],
  searchResults: [],
  tags: [],
  isLoading: false,
  searchParam: new SearchParam(),
  syncFailed: false,
}

type EmitState = Emit<NoteState>

export class NoteBloc extends Bloc<NoteEvent, NoteState> {
  static readonly create = (): NoteBloc => new NoteBloc()
  #isInitializing = false

  constructor() {
    super(START)
    this.on(InitNotesEvent, (_event, emit) => this.#init(emit))
    this.on(SearchNotesEvent, ({ searchParam }, emit) => this.#search(searchParam, emit))
    this.on(UpdateSearchParamEvent, ({ searchParam }, emit) => emit(this.#with({ searchParam })))
    this.on(RefreshNotesEvent, (_event, emit) => this.#refresh(emit))
    this.on(RefreshCurrentNotesEvent, (_event, emit) => this.#refreshCurrent(emit))
    this.on(ForgetNotesEvent, (_event, emit) => emit(START))
  }

  override add(event: NoteEvent): Promise<void> {
    logger.debug(`收到事件: ${event.constructor.name}`)
    return super.add(event)
  }

  #with(changes: Partial<NoteState>): NoteState {
    const { error: _past, ...state } = this.state
    return { ...state, ...changes }
  }

  async #init(emit: EmitState): Promise<void> {
    if (this.#isInitializing || this.state.isLoading) {
      logger.warn('笔记列表正在初始化中，忽略重复请求')
      return
    }
    this.#isInitializing = true
    emit(this.#with({ isLoading: true }))
    logger.info('开始初始化笔记列表...')
    try {
      emit(this.#with({ notes: await loadNotes(), isLoading: false }))
      if (device().connectivity.isOnline()) {
        try {
          await sync()
          emit(this.#with({ notes: await loadNotes() }))
        } catch (error) {
          logger.warn('同步笔记失败，但本地数据可用', error)
        }
      } else {
        logger.info('离线模式，使用本地数据')
      }
      const tags = await loadTags()
      if (tags) emit(this.#with({ tags }))
    } catch (error) {
      logger.error('初始化笔记列表失败', error)
      emit(this.#with({ isLoading: false, error: String(error) }))
    } finally {
      this.#isInitializing = false
    }
  }

  async #search(searchParam: SearchParam, emit: EmitState): Promise<void> {
    emit(this.#with({ isLoading: true }))
    try {
      emit(this.#with({ searchResults: searchNotes(await loadNotes(), searchParam), isLoading: false }))
    } catch (error) {
      logger.error('搜索笔记失败', error)
      emit(this.#with({ isLoading: false, error: String(error) }))
    }
  }

  async #refresh(emit: EmitState): Promise<void> {
    emit(this.#with({ isLoading: true, syncFailed: false }))
    try {
      if (device().connectivity.isOnline()) {
        try {
          await sync()
        } catch (error) {
          logger.error('同步笔记失败', error)
          emit(this.#with({ syncFailed: true }))
        }
      }
      emit(this.#with({ notes: await loadNotes(), isLoading: false }))
    } catch (error) {
      emit(this.#with({ isLoading: false, syncFailed: true, error: String(error) }))
    }
  }

  async #refreshCurrent(emit: EmitState): Promise<void> {
    try {
      const notes = await loadNotes()
      emit(this.#with({ notes }))
      const { searchParam } = this.state
      if (searchParam.isSearchState()) emit(this.#with({ searchResults: searchNotes(notes, searchParam) }))
    } catch (error) {
      logger.warn('轻量级刷新笔记失败', error)
    }
  }
}

const loadNotes = (): Promise<DbNotes> => DbNoteProvider.instance.onNotes().first()

async function sync(): Promise<void> {
  const code = await DbNoteProvider.instance.syncAll()
  if (code !== 0) throw new Error(`同步数据失败: ${code}`)
}

/** The notes that pass the text, the school and the notebook of the criteria, in their order. */
export function searchNotes(notes: DbNotes, { searchText, noteType, notebook }: SearchParam): Note[] {
  const wanted = searchText.toLowerCase()
  return notes.filter(
    note =>
      passesTypeFilter(noteType, note.PaipanType) &&
      (!notebook || note.NotebookId === notebook.NotebookId) &&
      (wanted === '' || textsOf(note).some(text => text.toLowerCase().includes(wanted))),
  )
}

function textsOf(note: Note): string[] {
  const people = note.PaipanCustomers.map(person => person.name ?? '').join(',')
  const type = NOTE_TYPE_FILTERS.find(({ fits }) => fits(note.PaipanType))?.label ?? ''
  return [
    note.Title ?? '',
    note.PaipanAnswer ?? '',
    note.PaipanFeedback ?? '',
    people,
    type,
    ...(note.Tags ?? []),
  ]
}

/** The server's tags or, when it fails, those last received; nothing when there is nothing new to show. */
async function loadTags(): Promise<readonly TagBean[] | undefined> {
  const { apiToken } = notesServer
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<'late'>(resolve => {
    timer = setTimeout(() => resolve('late'), 5 * SECOND)
  })
  const received = await Promise.race([API.getSyncTags(), tooLate])
  clearTimeout(timer)
  // Tags belong to the user who asked.
  if (received === 'late' || notesServer.apiToken !== apiToken) return undefined
  if (received) {
    cacheTags(received)
    return received
  }
  const cached = cachedTags()
  return cached.length > 0 ? cached : undefined
}
