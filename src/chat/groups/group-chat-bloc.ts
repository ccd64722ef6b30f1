/**
 * One group chat: several models answer each question, as tasks of the server that end later. The server keeps the
 * messages; the device only a copy for the first moment, and who answered last.
 */
import { Bloc, DAY, decodeJson, type Emit, encodeJson, Lock, logger, MINUTE } from '../../base'
import { Cache } from '../../local'
import { device } from '../../platform'
import { APIServer, GroupMessage, mayHaveBeenCarriedOut } from '../../servers'
import { MessageStateManager } from '../engine'
import {
  GroupChatDeleteAllEvent,
  GroupChatDeleteEvent,
  type GroupChatEvent,
  GroupChatInitial,
  GroupChatLoadEvent,
  GroupChatLoaded,
  GroupChatMessagesLoadEvent,
  GroupChatMessagesLoaded,
  GroupChatSendEvent,
  GroupChatSendSystemEvent,
  type GroupChatState,
  GroupChatUpdateMessageStatusEvent,
  GroupDefaultMemberSelected,
} from './group-chat-states'
import { hasArrived, sentQuestion } from './group-messages'
import { isPresent } from './members'

type EmitState = Emit<GroupChatState>

/** A task that takes longer has been lost: nobody waits for it any more. */
const LONGEST_WAIT = 10 * MINUTE

export class GroupChatBloc extends Bloc<GroupChatEvent, GroupChatState> {
  /** The oldest first. */
  messages: readonly GroupMessage[] = []
  /** Since when each unfinished answer has been waited for. */
  readonly #waiting = new Map<number, number>()
  /** Who was in the group when it was read last. */
  #members: readonly number[] = []
  #hasBeenRead = false
  /** The last try to read the server's list failed: the next poll makes another. */
  #isStale = false
  #isPolling = false
  #isShownWaiting = false
  /** A list that was read before a message was deleted must not bring it back. */
  readonly #changing = new Lock()

  constructor() {
    super(new GroupChatInitial())
    this.on(GroupChatLoadEvent, (event, emit) => this.#load(event, emit))
    this.on(GroupChatMessagesLoadEvent, ({ groupId }, emit) => this.#loadMessages(groupId, emit))
    this.on(GroupChatSendEvent, (event, emit) => this.#send(event, emit))
    this.on(GroupChatSendSystemEvent, async ({ groupId, type }, emit) => {
      try {
        await APIServer.chatGroupSendSystemMessage(groupId, type)
      } finally {
        await this.refreshGroupMessages(groupId)
        this.#show(emit)
      }
    })
    this.on(GroupChatUpdateMessageStatusEvent, ({ groupId }, emit) => this.#poll(groupId, emit))
    this.on(GroupChatDeleteAllEvent, ({ groupId }, emit) =>
      this.#changing.run(async () => {
        await APIServer.chatGroupDeleteAllMessages(groupId)
        this.#take([])
        this.#keepCopy(groupId)
        this.#show(emit)
      }),
    )
    this.on(GroupChatDeleteEvent, ({ groupId, messageId }, emit) =>
      this.#changing.run(async () => {
        await APIServer.chatGroupDeleteMessage(groupId, messageId)
        this.#take(this.messages.filter(({ id }) => id !== messageId))
        this.#keepCopy(groupId)
        this.#show(emit)
      }),
    )
  }

  async #load({ groupId, forceRefresh }: GroupChatLoadEvent, emit: EmitState): Promise<void> {
    const group = await APIServer.chatGroup(groupId, { cache: !forceRefresh })
    const states = await MessageStateManager.loadRoomStates(groupId)
    const [answered, known] = await Promise.all([loadDefaultChatMembers(groupId), loadIds(knownKey(groupId))])
    this.#members = group.members.filter(isPresent).flatMap(({ id }) => id ?? [])
    const isAsked = (id: number) => answered.length === 0 || answered.includes(id) || !known.includes(id)
    emit(new GroupChatLoaded(group, states, this.#members.filter(isAsked)))
  }

  /** Takes the newest page of the server's list. */
  refreshGroupMessages(groupId: number): Promise<void> {
    return this.#changing.run(async () => {
      try {
        this.#take([...(await APIServer.chatGroupMessages(groupId)).data].reverse())
      } catch (error) {
        this.#isStale = true
        throw error
      }
      this.#isStale = false
      this.#hasBeenRead = true
      this.#keepCopy(groupId)
    })
  }

  #keepCopy(groupId: number): void {
    Cache.setString(copyKey(groupId), encodeJson(this.messages.map(GroupMessage.toJson))).catch(error =>
      logger.warn('The copy of a group chat could not be kept', error),
    )
  }

  #take(messages: readonly GroupMessage[]): void {
    this.messages = messages
    const now = device().clock.now()
    const unfinished = new Map(
      messages.filter(({ status }) => status === 0).map(({ id, createdAt }) => [id, createdAt]),
    )
    for (const [id, createdAt] of unfinished) {
      // The server's clock may differ: it only tells of answers that were late before this page opened.
      const since = this.#hasBeenRead ? now : Math.min(createdAt ?? now, now)
      if (!this.#waiting.has(id)) this.#waiting.set(id, since)
    }
    for (const id of this.#waiting.keys()) if (!unfinished.has(id)) this.#waiting.delete(id)
  }

  get #awaited(): ReadonlySet<number> {
    const now = device().clock.now()
    return new Set([...this.#waiting].filter(([, since]) => now - since < LONGEST_WAIT).map(([id]) => id))
  }

  #show(emit: EmitState, failure?: { error: unknown; unsent?: string }): void {
    const awaited = this.#awaited
    this.#isShownWaiting = awaited.size > 0
    emit(new GroupChatMessagesLoaded(this.messages, awaited, failure))
  }

  async #loadMessages(groupId: number, emit: EmitState): Promise<void> {
    try {
      const copy = await Cache.stringGet(copyKey(groupId))
      if (copy && !this.#hasBeenRead) emit(shownCopy(readCopy(copy)))
    } catch (error) {
      logger.error('The copy of a group chat cannot be read', error)
    }
    await this.refreshGroupMessages(groupId)
    this.#show(emit)
  }

  async #send({ groupId, message, memberIds }: GroupChatSendEvent, emit: EmitState): Promise<void> {
    let isSent = false
    try {
      // What stands there before tells whether the question has arrived.
      if (!this.#hasBeenRead) await this.refreshGroupMessages(groupId)
      const question = sentQuestion(message, this.messages)
      try {
        const { tasks } = await APIServer.chatGroupSendMessage(groupId, { message, memberIds })
        isSent = true
        void this.#remember(
          groupId,
          tasks.map(({ memberId }) => memberId),
          emit,
        )
        await this.refreshGroupMessages(groupId)
      } catch (error) {
        if (isSent || !mayHaveBeenCarriedOut(error)) throw error
        // Only its answer may have been lost. Each answer of a member costs credits: it is not sent again.
        await this.refreshGroupMessages(groupId)
        if (!hasArrived(question, this.messages)) throw error
      }
      this.#show(emit)
    } catch (error) {
      this.#show(emit, { error, ...(isSent ? {} : { unsent: message }) })
    }
  }

  async #remember(groupId: number, members: readonly number[], emit: EmitState): Promise<void> {
    try {
      const answering = await updateDefaultChatMembers(groupId, members)
      await storeIds(knownKey(groupId), this.#members)
      emit(new GroupDefaultMemberSelected(answering))
    } catch (error) {
      logger.warn('The members who answered could not be kept', error)
    }
  }

  async #poll(groupId: number, emit: EmitState): Promise<void> {
    if (this.#isPolling) return
    this.#isPolling = true
    try {
      const awaited = [...this.#awaited]
      if (this.#isStale) await this.refreshGroupMessages(groupId)
      else if (awaited.length > 0) {
        const fresh = await APIServer.chatGroupMessageStatus(groupId, awaited)
        const byId = new Map(fresh.map(message => [message.id, message]))
        this.#take(this.messages.map(message => (message.status === 0 && byId.get(message.id)) || message))
        if (fresh.some(({ status }) => status !== 0)) this.#keepCopy(groupId)
      } else if (!this.#isShownWaiting) return
      this.#show(emit)
    } finally {
      this.#isPolling = false
    }
  }
}

/** Whether an answer that was on its way has come, only the server knows: until then it is waited for. */
function shownCopy(messages: readonly GroupMessage[]): GroupChatMessagesLoaded {
  const unfinished = messages.filter(({ status }) => status === 0)
  return new GroupChatMessagesLoaded(messages, new Set(unfinished.map(({ id }) => id)))
}

const copyKey = (groupId: number) => `group:speed:${groupId}` as const
const membersKey = (groupId: number) => `group:${groupId}:default-members` as const
const knownKey = (groupId: number) => `group:${groupId}:known-members` as const

function readCopy(copy: string): GroupMessage[] {
  const rows = decodeJson(copy) as Readonly<Record<string, unknown>>[]
  return rows.map(row =>
    GroupMessage.fromJson({
      ...row,
      role: row.role === 'user' ? 1 : 2,
      CreatedAt: row.CreatedAt ?? '',
      UpdatedAt: row.UpdatedAt ?? '',
    }),
  )
}

export const loadDefaultChatMembers = (groupId: number): Promise<readonly number[]> =>
  loadIds(membersKey(groupId))

export async function updateDefaultChatMembers(
  groupId: number,
  members: readonly number[],
): Promise<readonly number[]> {
  await storeIds(membersKey(groupId), members)
  return members
}

type IdsKey = ReturnType<typeof membersKey | typeof knownKey>

async function loadIds(key: IdsKey): Promise<readonly number[]> {
  const ids = (await Cache.stringGet(key)) ?? ''
  return ids
    .split(',')
    .map(Number)
    .filter(id => Number.isInteger(id) && id > 0)
}

const storeIds = (key: IdsKey, ids: readonly number[]): Promise<void> =>
  Cache.setString(key, ids.join(','), { duration: 365 * DAY })
