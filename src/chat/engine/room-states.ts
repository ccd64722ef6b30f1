/** What goes into the machine of the rooms, and what comes out. */
import type { MessageState, Room } from '../../local'
import type { ChatExample, GroupMember, RoomGallery } from '../../servers'
import type { Link } from '../../ui'

/** What a character is made of. */
export interface RoomDraft {
  readonly name: string
  /** A model's id, or the room's own model text; none leaves the choice to the default. */
  readonly model?: string | undefined
  readonly systemPrompt: string
  readonly avatarId?: number | undefined
  readonly avatarUrl?: string | undefined
  readonly maxContext: number
}

export abstract class RoomEvent {
  readonly topic = 'room'
}
export class RoomLoadEvent extends RoomEvent {
  readonly roomId: number
  /** A conversation: the room is then the one in which it began. */
  readonly chatHistoryId: string | undefined
  constructor(roomId: number, chatHistoryId?: string) {
    super()
    this.roomId = roomId
    this.chatHistoryId = chatHistoryId
  }
}
export class RoomsLoadEvent extends RoomEvent {
  readonly forceRefresh: boolean
  constructor(forceRefresh = false) {
    super()
    this.forceRefresh = forceRefresh
  }
}
export class RoomCreateEvent extends RoomEvent {
  readonly draft: RoomDraft
  constructor(draft: RoomDraft) {
    super()
    this.draft = draft
  }
}
export class RoomUpdateEvent extends RoomEvent {
  readonly roomId: number
  readonly draft: RoomDraft
  constructor(roomId: number, draft: RoomDraft) {
    super()
    this.roomId = roomId
    this.draft = draft
  }
}
export class RoomDeleteEvent extends RoomEvent {
  readonly roomId: number
  constructor(roomId: number) {
    super()
    this.roomId = roomId
  }
}
/** Makes rooms from templates. */
export class GalleryRoomCopyEvent extends RoomEvent {
  readonly ids: readonly number[]
  constructor(ids: readonly number[]) {
    super()
    this.ids = ids
  }
}
export class GroupRoomCreateEvent extends RoomEvent {
  readonly name: string
  readonly members: readonly GroupMember[]
  constructor(name: string, members: readonly GroupMember[]) {
    super()
    this.name = name
    this.members = members
  }
}
export class GroupRoomUpdateEvent extends RoomEvent {
  readonly groupId: number
  readonly name: string
  readonly avatarUrl: string | undefined
  readonly members: readonly GroupMember[]
  constructor(
    groupId: number,
    group: { name: string; avatarUrl?: string | undefined; members: readonly GroupMember[] },
  ) {
    super()
    this.groupId = groupId
    this.name = group.name
    this.avatarUrl = group.avatarUrl
    this.members = group.members
  }
}

export class RoomInitial {
  readonly kind = 'initial'
}
export class RoomsLoading {
  readonly kind = 'roomsLoading'
}
export class RoomsLoaded {
  readonly kind = 'roomsLoaded'
  readonly rooms: readonly Room[]
  readonly suggests: readonly RoomGallery[]
  /** Then there are neither rooms nor templates. */
  readonly error: unknown
  constructor(rooms: readonly Room[], suggests: readonly RoomGallery[] = [], error?: unknown) {
    this.rooms = rooms
    this.suggests = suggests
    this.error = error
  }
}
export interface RoomDetails {
  readonly states?: ReadonlyMap<string, MessageState>
  readonly examples?: readonly ChatExample[] | undefined
  readonly isStandIn?: boolean
  readonly ownModel?: string
  readonly error?: unknown
  readonly chatHistoryId?: string | undefined
}

export class RoomLoaded {
  readonly kind = 'roomLoaded'
  /** The room that was asked for, and the conversation. Several screens share the machine: each takes its own. */
  readonly roomId: number
  readonly chatHistoryId: string | undefined
  /** In a conversation the room may be another one, and it has the conversation's model. */
  readonly room: Room
  /** How its messages are shown, by the keys of `MessageStateManager`. */
  readonly states: ReadonlyMap<string, MessageState>
  readonly examples: readonly ChatExample[] | undefined
  /** The model that answers in this room, whatever the conversation began with; none until the room has been read. */
  readonly ownModel: string | undefined
  /** The server no longer has the room, and this one, the free chat, stands in its place. */
  readonly isStandIn: boolean
  /** The room could not be read, and this one has nothing but a dash for a name. */
  readonly error: unknown
  constructor(roomId: number, room: Room, details: RoomDetails = {}) {
    this.roomId = roomId
    this.chatHistoryId = details.chatHistoryId
    this.room = room
    this.states = details.states ?? new Map()
    this.examples = details.examples
    this.ownModel = details.ownModel
    this.isStandIn = details.isStandIn ?? false
    this.error = details.error
  }
}
export class RoomOperationResult {
  readonly kind = 'roomOperationResult'
  readonly success: boolean
  readonly error: string | undefined
  /** The screen that follows. */
  readonly redirect: Link | undefined
  constructor(success: boolean, details: { error?: string; redirect?: Link | undefined } = {}) {
    this.success = success
    this.error = details.error
    this.redirect = details.redirect
  }
}
export class RoomCreateError {
  readonly kind = 'roomCreateError'
  readonly error: unknown
  constructor(error: unknown) {
    this.error = error
  }
}
export class GroupRoomUpdateResultState {
  readonly kind = 'groupRoomUpdateResult'
  readonly success: boolean
  readonly error: unknown
  constructor(success: boolean, error?: unknown) {
    this.success = success
    this.error = error
  }
}
export type RoomState =
  | RoomInitial
  | RoomsLoading
  | RoomsLoaded
  | RoomLoaded
  | RoomOperationResult
  | RoomCreateError
  | GroupRoomUpdateResultState
