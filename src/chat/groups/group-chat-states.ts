/** What goes into the machine of a group chat, and what comes out. */
import type { MessageState, MessageType } from '../../local'
import type { ChatGroup, GroupMessage } from '../../servers'

export abstract class GroupChatEvent {
  readonly groupId: number
  constructor(groupId: number) {
    this.groupId = groupId
  }
}
export class GroupChatLoadEvent extends GroupChatEvent {
  readonly forceRefresh: boolean
  constructor(groupId: number, forceRefresh = false) {
    super(groupId)
    this.forceRefresh = forceRefresh
  }
}
export class GroupChatMessagesLoadEvent extends GroupChatEvent {}
export class GroupChatSendEvent extends GroupChatEvent {
  readonly message: string
  /** With none, the server chooses who answers. */
  readonly memberIds: readonly number[]
  constructor(groupId: number, message: string, memberIds: readonly number[]) {
    super(groupId)
    this.message = message
    this.memberIds = memberIds
  }
}
/** A line of the system's own; so far it only begins a new context. */
export class GroupChatSendSystemEvent extends GroupChatEvent {
  readonly type: MessageType
  constructor(groupId: number, type: MessageType) {
    super(groupId)
    this.type = type
  }
}
/** Asks what has become of the answers that are still to come. */
export class GroupChatUpdateMessageStatusEvent extends GroupChatEvent {}
export class GroupChatDeleteAllEvent extends GroupChatEvent {}
export class GroupChatDeleteEvent extends GroupChatEvent {
  readonly messageId: number
  constructor(groupId: number, messageId: number) {
    super(groupId)
    this.messageId = messageId
  }
}

export class GroupChatInitial {
  readonly kind = 'initial'
}
export class GroupChatLoaded {
  readonly kind = 'loaded'
  readonly group: ChatGroup
  /** How its messages are shown, by the keys of `MessageStateManager`. */
  readonly states: ReadonlyMap<string, MessageState>
  /** Who is asked next. */
  readonly defaultChatMembers: readonly number[]
  constructor(
    group: ChatGroup,
    states: ReadonlyMap<string, MessageState>,
    defaultChatMembers: readonly number[],
  ) {
    this.group = group
    this.states = states
    this.defaultChatMembers = defaultChatMembers
  }
}
export class GroupChatMessagesLoaded {
  readonly kind = 'messages'
  /** The oldest first. */
  readonly messages: readonly GroupMessage[]
  /** Answers that are still to come, by their ids. */
  readonly awaited: ReadonlySet<number>
  /** Why a question could not be sent, or its answers not be read. */
  readonly error: unknown
  /** The question that was not sent. */
  readonly unsent: string | undefined
  constructor(
    messages: readonly GroupMessage[],
    awaited: ReadonlySet<number> = new Set(),
    failure: { readonly error?: unknown; readonly unsent?: string | undefined } = {},
  ) {
    this.messages = messages
    this.awaited = awaited
    this.error = failure.error
    this.unsent = failure.unsent
  }

  get hasWaitTasks(): boolean {
    return this.awaited.size > 0
  }
}
/** Those who answer the last question are asked again next time. */
export class GroupDefaultMemberSelected {
  readonly kind = 'members'
  readonly members: readonly number[]
  constructor(members: readonly number[]) {
    this.members = members
  }
}
export type GroupChatState =
  GroupChatInitial | GroupChatLoaded | GroupChatMessagesLoaded | GroupDefaultMemberSelected
