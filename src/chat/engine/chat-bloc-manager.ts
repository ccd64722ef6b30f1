/**
 * Keeps the machines of the last ten conversations, so that a page that is opened again finds its conversation as it
 * was, and an answer goes on while nobody looks. Its state counts the changes of the user: each ends all machines.
 */
import { LRUCache, Store } from '../../base'
import { whenUserChanges } from '../../servers'
import { ChatMessageBloc } from './chat-message-bloc'

export class ChatBlocManager extends Store<number> {
  static readonly create = (): ChatBlocManager => new ChatBlocManager()

  readonly #filed = new LRUCache<string, ChatMessageBloc>(bloc => !bloc.isProcessing && !bloc.isWatched)
  /** New conversations, which have no id before their first question. */
  readonly #unfiled = new Set<ChatMessageBloc>()

  constructor() {
    super(0)
    whenUserChanges(() => this.#endAll())
  }

  /** The one machine of a conversation or, without a valid id, a new one for a new conversation in the room. */
  getBloc(roomId: number, { chatHistoryId }: { chatHistoryId?: string | undefined } = {}): ChatMessageBloc {
    const id = validId(chatHistoryId)
    const known = id && this.#filed.get(id)
    if (known) return known
    const bloc = new ChatMessageBloc(roomId, id, this.#file)
    if (id) this.#filed.put(id, bloc)
    else this.#unfiled.add(bloc)
    return bloc
  }

  /** Ends the answer of a conversation that is about to be deleted. */
  async forget(chatHistoryId: string): Promise<void> {
    await this.#filed.remove(chatHistoryId)?.end()
  }

  /** A page has closed: a conversation that never began goes with it. */
  release(bloc: ChatMessageBloc): void {
    if (!this.#unfiled.has(bloc) || bloc.isProcessing) return
    this.#unfiled.delete(bloc)
    bloc.close()
  }

  readonly #file = (bloc: ChatMessageBloc): void => {
    this.#unfiled.delete(bloc)
    if (bloc.chatHistoryId) this.#filed.put(bloc.chatHistoryId, bloc)
  }

  async #endAll(): Promise<void> {
    const all = [...this.#filed.clear(), ...this.#unfiled]
    this.#unfiled.clear()
    const ended = Promise.all(all.map(bloc => bloc.end()))
    this.emit(this.state + 1)
    await ended
  }
}

/** Ids are above 0; pages without a conversation pass "0" or nothing. */
function validId(id: string | undefined): string | undefined {
  return id && /^0*[1-9]\d*$/.test(id) ? BigInt(id).toString() : undefined
}
