/** Rooms of the server and of this device in one shape, and the model that answers in them. */
import { joinModel, type Room, splitModel } from '../../local'
import { Ability, APIServer, RequestError, type RoomInServer } from '../../servers'
import { chatStore } from './chat-store'

export interface FoundRoom {
  readonly room: Room
  /** The server does not know it. */
  readonly isLocal: boolean
}

/** `cache` false asks the server in any case. */
export async function queryRoomById(id: number, { cache = true } = {}): Promise<FoundRoom | undefined> {
  if (!Ability.isUserLogon()) {
    const room = await chatStore().room(id)
    return room && { room, isLocal: true }
  }
  try {
    return { room: roomOf(await APIServer.room(id, { cache })), isLocal: false }
  } catch (error) {
    if (error instanceof RequestError && error.status === 404) return undefined
    throw error
  }
}

export function roomOf(room: RoomInServer): Room {
  return {
    id: room.id,
    userId: room.userId,
    avatarId: room.avatarId,
    avatarUrl: room.avatarUrl,
    name: room.name,
    category: 'chat',
    model: joinModel({ vendor: room.vendor, name: room.model }),
    priority: room.priority ?? 0,
    iconData: null,
    color: null,
    description: room.description,
    systemPrompt: room.systemPrompt,
    initMessage: room.initMessage,
    maxContext: room.maxContext,
    maxTokens: room.maxTokens,
    roomType: room.roomType,
    createdAt: room.createdAt ?? 0,
    lastActiveTime: room.lastActiveTime ?? 0,
  }
}

/**
 * The room with the model that was chosen for it. Lists name models without their vendors: the bare name of the room's
 * own model leaves it as it is, for the vendor decides who answers.
 */
export function withModel(room: Room, chosen: string | null | undefined): Room {
  return !chosen || chosen === splitModel(room.model).name ? room : { ...room, model: chosen }
}
