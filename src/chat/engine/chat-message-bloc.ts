/** One conversation: its messages, the questions that are asked in it, and their answers as they grow. */
import { Bloc, logger, provided, SECOND } from '../../base'
import { type Conversation, type Message, SettingRepository } from '../../local'
import { device } from '../../platform'
import { Ability, APIServer, RequestError } from '../../servers'
import { resolveErrorMessage } from '../../ui'
import { type AnswerError, answer } from './answering'
import {
  ChatHistoryInited,
  type ChatMessageEvent,
  ChatMessageGetEarlierEvent,
  ChatMessageGetRecentEvent,
  ChatMessageInitial,
  ChatMessageSendEvent,
  type ChatMessageState,
  ChatMessageStopEvent,
  ChatMessagesLoaded,
  ChatMessageUpdated,
} from './chat-message-states'
import { chatStore } from './chat-store'
import { getCloudMessages } from './cloud-messages'
import type { StoredMessage } from './import-plan'
import { askedBefore, storeQuestion, wasRefused } from './questions'
import { stoppable } from './stoppable'

/** So many messages are read at once. */
const PAGE = 300

/** Stands on an answer that was on its way when the application ended. */
const CUT_OFF = '应用中途退出，回答可能不完整'

/** The questions that are being answered now, in whichever conversation. */
const questionsInProgress = new Set<number>()

export class ChatMessageBloc extends Bloc<ChatMessageEvent, ChatMessageState> {
  readonly roomId: number
  /** The conversation belongs to whoever is signed in when the machine is made. */
  readonly #userId = APIServer.storedUserId()
  readonly #onHistory: (bloc: ChatMessageBloc) => void
  #chatHistoryId: string | undefined
  #count = PAGE
  #lastLoaded = new ChatMessagesLoaded([])
  /** An answer broke off here since the server was last asked. */
  #lacksRest = false
  /** Questions on their way, with what stops them. */
  readonly #sends = new Map<AbortController, Promise<void>>()
  /** The answers that grow, by their ids. */
  readonly #growing = new Map<number, Message>()

  /** `onHistory` is called when the first question of a new conversation has given it its id. */
  constructor(
    roomId: number,
    chatHistoryId?: string,
    onHistory: (bloc: ChatMessageBloc) => void = () => undefined,
  ) {
    super(new ChatMessageInitial())
    this.roomId = roomId
    this.#chatHistoryId = chatHistoryId
    this.#onHistory = onHistory
    this.on(ChatMessageGetRecentEvent, () => this.#open())
    this.on(ChatMessageGetEarlierEvent, () => this.#showEarlier())
    this.on(ChatMessageSendEvent, event => this.#send(event))
    this.on(ChatMessageStopEvent, () => this.#stop())
  }

  /** None before the first question of a new conversation. */
  get chatHistoryId(): string | undefined {
    return this.#chatHistoryId
  }

  get isProcessing(): boolean {
    return this.#sends.size > 0
  }

  /** An answer that still grows, as it stands now. */
  growing(messageId: number): Message | undefined {
    return this.#growing.get(messageId)
  }

  /** Stops all answers, waits until they are stored, and closes. */
  async end(): Promise<void> {
    this.#stop()
    await Promise.allSettled(this.#sends.values())
    this.close()
  }

  get #conversation(): Conversation | undefined {
    if (this.#chatHistoryId === undefined) return undefined
    return { userId: this.#userId, chatHistoryId: this.#chatHistoryId }
  }

  async #open(): Promise<void> {
    const conversation = this.#conversation
    if (!conversation) return this.#emitLoaded(new ChatMessagesLoaded([], { processing: this.isProcessing }))
    try {
      const isKnown = (await chatStore().getChatHistory(conversation)) !== undefined
      if (!isKnown) await this.#import(conversation)
      await this.#show()
      if (isKnown) void this.#refresh(conversation)
    } catch (error) {
      logger.error('A conversation could not be opened', error)
      this.#showFailure(error)
    }
  }

  async #showEarlier(): Promise<void> {
    this.#count += PAGE
    await this.#show()
  }

  /** Shows the messages as they are stored; those that grow, as they stand now. */
  async #show(error?: AnswerError): Promise<void> {
    const conversation = this.#conversation
    if (!conversation) return
    const store = chatStore()
    const isCutOff = await store.fixMessageStatus(conversation, questionsInProgress, CUT_OFF)
    if (isCutOff) await this.#askForTheRest()
    const [stored, chatHistory] = await Promise.all([
      store.getRecentMessages(conversation, this.#count),
      store.getChatHistory(conversation),
    ])
    const messages = stored.map(message => this.#growing.get(message.id ?? 0) ?? message)
    const details = { hasEarlier: stored.length === this.#count, chatHistory, error }
    this.#emitLoaded(new ChatMessagesLoaded(messages, { processing: this.isProcessing, ...details }))
  }

  /** Leaves the messages as they were shown last. */
  #showFailure(failure: unknown): void {
    const { messages, hasEarlier, chatHistory } = this.#lastLoaded
    const details = { hasEarlier, chatHistory, error: resolveErrorMessage(failure, { isChat: true }) }
    this.#emitLoaded(new ChatMessagesLoaded(messages, { processing: this.isProcessing, ...details }))
  }

  #emitLoaded(state: ChatMessagesLoaded): void {
    this.#lastLoaded = state
    this.emit(state)
  }

  /** Fetches what other devices have added, at most once in six minutes. */
  async #refresh(conversation: Conversation): Promise<void> {
    if (!Ability.isUserLogon()) return
    const settings = provided(SettingRepository)
    const key = refreshKey(conversation)
    const last = settings.intDefault(key)
    if (last !== 0 && Math.abs(device().clock.now() - last) <= 360 * SECOND) return
    try {
      const mayStillGrow = this.#lacksRest
      this.#lacksRest = false
      if (await this.#import(conversation)) await this.#show()
      // The server may have been writing still: then the next opening asks once more.
      await settings.set(key, mayStillGrow ? '' : String(device().clock.now()))
    } catch (error) {
      // The conversation stands as this device knows it.
      logger.error('Failed to get cloud messages', error)
    }
  }

  /** The server may have the whole of an answer that broke off here: the next opening does not wait its six minutes. */
  async #askForTheRest(): Promise<void> {
    this.#lacksRest = true
    await provided(SettingRepository).set(refreshKey(this.#conversation as Conversation), '')
  }

  /** Waits for running answers: until they have ended, server and device know different halves of them. */
  async #import(conversation: Conversation): Promise<boolean> {
    if (!Ability.isUserLogon()) return false
    const isBusy = () => this.#growing.size > 0
    for (;;) {
      while (isBusy()) await Promise.race(this.#sends.values())
      const isNew = await getCloudMessages(conversation, isBusy)
      if (!isBusy()) return isNew
    }
  }

  #stop(): void {
    for (const stopper of this.#sends.keys()) stopper.abort()
  }

  async #send(event: ChatMessageSendEvent): Promise<void> {
    const id = event.message.id ?? 0
    if (event.isResent) {
      // A second tap on the same failed question must not order, and pay for, a second answer.
      if (questionsInProgress.has(id)) return
      questionsInProgress.add(id)
    }
    const stopper = new AbortController()
    const sending = this.#bringToEnd(event, stopper)
    this.#sends.set(stopper, sending)
    await sending
    questionsInProgress.delete(id)
  }

  /** Whatever happens: the error is reported, if there is one, and then that the machine is idle. */
  async #bringToEnd(event: ChatMessageSendEvent, stopper: AbortController): Promise<void> {
    // The send is on record before anything else happens.
    await Promise.resolve()
    let last = event.message
    let error: AnswerError | undefined
    try {
      const question = await this.#prepare(event, stopper.signal)
      if (question) {
        const outcome = await this.#ask(question, event.tempModel, stopper.signal)
        last = outcome.answer ?? outcome.question
        // Whoever has stopped an answer is not told that there is none.
        error = stopper.signal.aborted ? undefined : outcome.error
        if (outcome.answer && error) await this.#askForTheRest()
      }
      this.#sends.delete(stopper)
      await this.#show(error)
    } catch (failure) {
      logger.error('A question could not be brought to its end', failure)
      this.#sends.delete(stopper)
      this.#showFailure(failure)
    }
    this.emit(new ChatMessageUpdated(last, true, this.isProcessing))
  }

  /** Stores the question. Gives nothing when a failed one turns out to have been answered, or is stopped. */
  async #prepare(
    { message, isResent }: ChatMessageSendEvent,
    signal: AbortSignal,
  ): Promise<StoredMessage | undefined> {
    const conversation = await this.#findOrCreateHistory(message)
    const earlier = isResent ? message : await askedBefore(message, conversation)
    const question = { ...message, id: earlier?.id ?? null }
    return isResent || earlier?.status === 2
      ? this.#takeUpAgain(question, conversation, signal)
      : storeQuestion(question, conversation, await this.#fixRoomId(conversation))
  }

  async #findOrCreateHistory(message: Message): Promise<Conversation> {
    const known = this.#conversation
    if (!known || !(await chatStore().getChatHistory(known))) {
      const { text, model } = message
      const history = { userId: this.#userId, roomId: this.roomId, title: text, model, lastMessage: text }
      const { id } = await chatStore().createChatHistory(history, known?.chatHistoryId)
      this.#chatHistoryId = id ?? undefined
      this.#onHistory(this)
    }
    const conversation = this.#conversation as Conversation
    this.emit(new ChatHistoryInited(conversation.chatHistoryId))
    return conversation
  }

  /** A conversation goes on in the room in which it began. */
  async #fixRoomId(conversation: Conversation): Promise<number> {
    return (await chatStore().getChatHistory(conversation))?.roomId ?? this.roomId
  }

  async #takeUpAgain(
    message: Message,
    conversation: Conversation,
    signal: AbortSignal,
  ): Promise<StoredMessage | undefined> {
    const read = async () => (await chatStore().getMessage(message.id ?? 0)) as StoredMessage | undefined
    let failed = await read()
    // Only the answer may have been lost: the one that the server has is taken, and not paid for again.
    if (failed && !wasRefused(failed)) {
      // Busy while the server is being asked, which takes long where the network is bad.
      await this.#show()
      await stoppable(this.#import(conversation).catch(ignoreRefusal), signal)
      if (signal.aborted) return undefined
      failed = await read()
    }
    if (failed?.status !== 2) return undefined
    // The user may have chosen another model meanwhile, for the first one may be why it failed.
    const question = { ...failed, model: message.model }
    return storeQuestion(question, conversation, await this.#fixRoomId(conversation))
  }

  async #ask(question: StoredMessage, tempModel: string | undefined, signal: AbortSignal) {
    let answerId = 0
    const grow = (message: StoredMessage) => {
      this.#growing.set(message.id, message)
      this.emit(new ChatMessageUpdated(message, false, true))
    }
    questionsInProgress.add(question.id)
    try {
      await this.#show()
      return await answer(
        {
          question,
          tempModel,
          chatHistory: await chatStore().getChatHistory(this.#conversation as Conversation),
          onStart: async placeholder => {
            answerId = placeholder.id
            this.#growing.set(answerId, placeholder)
            await this.#show()
            grow(placeholder)
          },
          onGrowth: grow,
        },
        signal,
      )
    } finally {
      this.#growing.delete(answerId)
      questionsInProgress.delete(question.id)
    }
  }
}

/** The setting that holds when the server was last asked for messages of other devices. */
const refreshKey = ({ chatHistoryId }: Conversation) => `CHAT_UPDATE_${chatHistoryId}` as const

/** A server that knows nothing of the conversation refuses to tell of it: then there is no answer to be found. */
function ignoreRefusal(error: unknown): void {
  const isRefusal = error instanceof RequestError && (error.status ?? 500) < 500
  if (!isRefusal) throw error
}
