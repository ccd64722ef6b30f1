/** What goes into the machine of a conversation, and what comes out. */
import type { ChatHistory, Message } from '../../local'
import type { AnswerError } from './answering'

export abstract class ChatMessageEvent {
  readonly topic = 'chat-message'
}
/** Shows the conversation as it is stored, and fetches what other devices have added. */
export class ChatMessageGetRecentEvent extends ChatMessageEvent {}
/** Shows 300 older messages more. */
export class ChatMessageGetEarlierEvent extends ChatMessageEvent {}
export class ChatMessageSendEvent extends ChatMessageEvent {
  /** A new question, or the failed one that is to be sent again. */
  readonly message: Message
  readonly isResent: boolean
  /** The model for this question alone. */
  readonly tempModel: string | undefined
  constructor(message: Message, options: { isResent?: boolean; tempModel?: string | undefined } = {}) {
    super()
    this.message = message
    this.isResent = options.isResent ?? false
    this.tempModel = options.tempModel
  }
}
export class ChatMessageStopEvent extends ChatMessageEvent {}

export class ChatMessageInitial {
  readonly kind = 'initial'
}
/** The question has made a conversation of its own, or belongs to this one. */
export class ChatHistoryInited {
  readonly kind = 'historyInited'
  readonly chatHistoryId: string
  constructor(chatHistoryId: string) {
    this.chatHistoryId = chatHistoryId
  }
}
export class ChatMessagesLoaded {
  readonly kind = 'loaded'
  /** The oldest first. */
  readonly messages: readonly Message[]
  readonly processing: boolean
  /** There may be older ones than these. */
  readonly hasEarlier: boolean
  readonly chatHistory: ChatHistory | undefined
  readonly error: AnswerError | undefined
  constructor(
    messages: readonly Message[],
    details: {
      processing?: boolean
      hasEarlier?: boolean
      chatHistory?: ChatHistory | undefined
      error?: AnswerError | undefined
    } = {},
  ) {
    this.messages = messages
    this.processing = details.processing ?? false
    this.hasEarlier = details.hasEarlier ?? false
    this.chatHistory = details.chatHistory
    this.error = details.error
  }
}
/** One message has changed, as a rule the answer that grows. */
export class ChatMessageUpdated {
  readonly kind = 'updated'
  readonly message: Message
  /** False while the message still grows. */
  readonly isReady: boolean
  readonly processing: boolean
  constructor(message: Message, isReady: boolean, processing: boolean) {
    this.message = message
    this.isReady = isReady
    this.processing = processing
  }
}
export type ChatMessageState =
  ChatMessageInitial | ChatHistoryInited | ChatMessagesLoaded | ChatMessageUpdated
