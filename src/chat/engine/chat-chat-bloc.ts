/** The conversations of the last days, for the pages that list them. */
import { Bloc, type Emit, logger, provided } from '../../base'
import type { ChatHistory } from '../../local'
import { APIServer } from '../../servers'
import { ChatBlocManager } from './chat-bloc-manager'
import { chatStore } from './chat-store'

export abstract class ChatChatEvent {
  readonly topic = 'chat-chat'
}
export class ChatChatLoadRecentHistories extends ChatChatEvent {
  readonly count: number
  constructor(count = 50) {
    super()
    this.count = count
  }
}
export class ChatChatDeleteHistory extends ChatChatEvent {
  readonly id: string
  constructor(id: string) {
    super()
    this.id = id
  }
}

export class ChatChatInitial {
  readonly kind = 'initial'
}
export class ChatChatRecentHistoriesLoaded {
  readonly kind = 'loaded'
  readonly histories: readonly ChatHistory[]
  /** The list is as it was before something failed. */
  readonly error: unknown
  constructor(histories: readonly ChatHistory[], error?: unknown) {
    this.histories = histories
    this.error = error
  }
}
export type ChatChatState = ChatChatInitial | ChatChatRecentHistoriesLoaded

export class ChatChatBloc extends Bloc<ChatChatEvent, ChatChatState> {
  constructor() {
    super(new ChatChatInitial())
    this.on(ChatChatLoadRecentHistories, ({ count }, emit) => this.#load(count, emit))
    this.on(ChatChatDeleteHistory, async ({ id }, emit) => {
      try {
        await provided(ChatBlocManager).forget(id)
        await chatStore().deleteChatHistory(id)
      } catch (error) {
        return this.#fail(error, emit)
      }
      await this.#load(50, emit)
    })
  }

  async #load(count: number, emit: Emit<ChatChatState>): Promise<void> {
    try {
      const histories = await chatStore().recentChatHistories(APIServer.storedUserId(), { count })
      emit(new ChatChatRecentHistoriesLoaded(histories))
    } catch (error) {
      this.#fail(error, emit)
    }
  }

  #fail(error: unknown, emit: Emit<ChatChatState>): void {
    logger.error('The conversations could not be listed', error)
    const histories = this.state.kind === 'loaded' ? this.state.histories : []
    emit(new ChatChatRecentHistoriesLoaded(histories, error))
  }
}
