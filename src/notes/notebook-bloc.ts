/** Which notebooks there are: those that the server sent last, whether it can be reached or not. */
import { Bloc, type Emit, logger } from '../base'
import { notesServer } from '../servers'
import type { Notebook } from './notebook'
import { cachedNotebooks, cacheNotebooks } from './notebook-cache'
import { API } from './notes-api'

export abstract class NotebookEvent {
  /** Keeps events apart from other objects. */
  readonly kind = 'notebook'
}
export class LoadNotebooksEvent extends NotebookEvent {}
/** Shows none any more: the user who leaves has been forgotten. */
export class ClearNotebookCacheEvent extends NotebookEvent {}

export interface NotebookState {
  readonly notebooks: readonly Notebook[]
  readonly isLoading: boolean
  /** The server did not answer the last time. */
  readonly hasFailed: boolean
}

export class NotebookBloc extends Bloc<NotebookEvent, NotebookState> {
  static readonly create = (): NotebookBloc => new NotebookBloc()

  constructor() {
    super({ notebooks: cachedNotebooks(), isLoading: false, hasFailed: false })
    this.on(LoadNotebooksEvent, (_event, emit) => this.#load(emit))
    this.on(ClearNotebookCacheEvent, async (_event, emit) => {
      emit({ ...this.state, notebooks: [] })
      await this.add(new LoadNotebooksEvent())
    })
  }

  /** Says why there is none to choose from. Notebooks that have not come yet are asked for once more. */
  explainMissing(): string {
    if (!notesServer.apiToken) return '没有分组信息，需要登陆才可以保存！'
    void this.add(new LoadNotebooksEvent())
    return '没有获取到分组信息，请稍后重试！'
  }

  async #load(emit: Emit<NotebookState>): Promise<void> {
    if (this.state.isLoading) return
    emit({ ...this.state, isLoading: true })
    const { apiToken } = notesServer
    const received = await API.getNoteBooks()
    if (notesServer.apiToken !== apiToken) {
      // Another user, or none: the answer is not theirs.
      emit({ ...this.state, isLoading: false })
      return this.add(new LoadNotebooksEvent())
    }
    if (received) cacheNotebooks(received)
    else logger.warn('分组没有更新，使用本地数据')
    const hasFailed = !received && apiToken !== ''
    emit({ notebooks: received ?? this.state.notebooks, isLoading: false, hasFailed })
  }
}
