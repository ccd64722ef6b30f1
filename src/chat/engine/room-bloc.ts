/**
 * The rooms, which the screens call characters: those of the AI server for a signed-in user, else those of this device.
 */
import { type Emit, logger } from '../../base'
import { Room, splitModel } from '../../local'
import { device } from '../../platform'
import { Ability, APIServer, type ChatExample, type RoomInServer, UserBloc } from '../../servers'
import { linkTo, resolveError } from '../../ui'
import { chatStore } from './chat-store'
import { MessageStateManager } from './message-states'
import {
  GalleryRoomCopyEvent,
  GroupRoomCreateEvent,
  GroupRoomUpdateEvent,
  GroupRoomUpdateResultState,
  RoomCreateError,
  RoomCreateEvent,
  RoomDeleteEvent,
  type RoomDetails,
  type RoomDraft,
  type RoomEvent,
  RoomInitial,
  RoomLoadEvent,
  RoomLoaded,
  RoomOperationResult,
  type RoomState,
  RoomsLoadEvent,
  RoomsLoaded,
  RoomsLoading,
  RoomUpdateEvent,
} from './room-states'
import { roomOf, withModel } from './rooms'

type EmitState = Emit<RoomState>

/** The free chat: there is one on the server and one on every device. */
export const FREE_CHAT_ROOM = 1

export class RoomBloc extends UserBloc<RoomEvent, RoomState> {
  static readonly create = (): RoomBloc => new RoomBloc()

  constructor() {
    super(new RoomInitial())
    this.on(RoomLoadEvent, load)
    this.on(RoomsLoadEvent, async ({ forceRefresh }, emit) => {
      if (!forceRefresh) emit(new RoomsLoading())
      await showRooms(!forceRefresh, emit)
    })
    this.on(RoomCreateEvent, create)
    this.on(RoomUpdateEvent, update)
    this.on(RoomDeleteEvent, remove)
    this.on(GalleryRoomCopyEvent, copy)
    this.on(GroupRoomCreateEvent, createGroup)
    this.on(GroupRoomUpdateEvent, updateGroup)
  }
}

let readings = 0

/** Only the newest reading counts: an older one may come later, with a room that has been deleted since. */
async function showRooms(cache: boolean, emit: EmitState): Promise<void> {
  const reading = ++readings
  const state = await createRoomsLoadedState(cache)
  if (reading === readings) emit(state)
}

async function createRoomsLoadedState(cache: boolean): Promise<RoomsLoaded> {
  try {
    if (Ability.isUserLogon()) {
      const { rooms, suggests } = await APIServer.rooms({ cache })
      return new RoomsLoaded(rooms.map(roomOf), suggests)
    }
    const rooms = await chatStore().rooms(APIServer.storedUserId())
    return new RoomsLoaded(rooms.filter(room => !isBuiltIn(room)))
  } catch (error) {
    logger.error('The rooms could not be read', error)
    return new RoomsLoaded([], [], error)
  }
}

const isBuiltIn = ({ id, category }: Room): boolean => id === FREE_CHAT_ROOM && category === 'system'

async function load({ roomId, chatHistoryId }: RoomLoadEvent, emit: EmitState): Promise<void> {
  const tell = (room: Room, details?: RoomDetails) =>
    emit(new RoomLoaded(roomId, room, { ...details, chatHistoryId }))
  tell(placeholder(roomId))
  try {
    const history = Number(chatHistoryId) > 0 ? await findHistory(chatHistoryId as string) : undefined
    const id = history?.roomId ?? roomId
    if (!Ability.isUserLogon()) {
      const room = await chatStore().room(id)
      if (room) tell(room, { ...(await detailsOf(room)), ownModel: room.model })
      else tell(placeholder(id), { isStandIn: true })
      return
    }
    const own = roomOf(await loadRoom(id))
    const room = withModel(own, history?.model)
    const known = { isStandIn: own.id !== id, ownModel: own.model }
    tell(room, known)
    tell(room, { ...(await detailsOf(room)), ...known })
  } catch (error) {
    logger.error(`Room ${roomId} could not be read`, error)
    tell({ ...placeholder(0), id: null, name: '-', category: '-' }, { error })
  }
}

const findHistory = (chatHistoryId: string) =>
  chatStore().getChatHistory({ chatHistoryId, userId: APIServer.storedUserId() })

/** The free chat serves in the place of a room that the server no longer has. */
async function loadRoom(id: number): Promise<RoomInServer> {
  try {
    return await APIServer.room(id)
  } catch (error) {
    if (id === FREE_CHAT_ROOM) throw error
    logger.warn(`Room ${id} could not be read`, error)
    return APIServer.room(FREE_CHAT_ROOM)
  }
}

const placeholder = (id: number): Room =>
  Room.fromJson({ id, name: '', category: 'chat', model: 'gpt-3.5-turbo' })

async function detailsOf(room: Room) {
  const states = await MessageStateManager.loadRoomStates(room.id ?? 0)
  return { states, examples: await readExamples(() => APIServer.example(room.model)) }
}

/** In another order each time. Examples that cannot be read count as none: the conversation does without. */
async function readExamples(read: () => Promise<ChatExample[]>): Promise<ChatExample[]> {
  try {
    const examples = (await read()).map(example => ({ example, place: device().random.below(2 ** 31) }))
    return examples.sort((a, b) => a.place - b.place).map(({ example }) => example)
  } catch (error) {
    logger.warn('The examples could not be read', error)
    return []
  }
}

async function create({ draft }: RoomCreateEvent, emit: EmitState): Promise<void> {
  emit(new RoomsLoading())
  try {
    if (Ability.isUserLogon()) await APIServer.createRoom(formOf(draft))
    else {
      const { name, model = 'gpt-4o', systemPrompt, maxContext } = draft
      const userId = APIServer.storedUserId()
      await chatStore().createRoom({ userId, name, model, systemPrompt, maxContext })
    }
    emit(new RoomOperationResult(true))
    await showRooms(false, emit)
  } catch (error) {
    emit(new RoomOperationResult(false, { error: resolveError(error) }))
  }
}

async function update({ roomId, draft }: RoomUpdateEvent, emit: EmitState): Promise<void> {
  // Whoever saves waits for this, and has no use for examples.
  const tell = async (room: Room) => {
    const states = await MessageStateManager.loadRoomStates(roomId)
    emit(new RoomLoaded(roomId, room, { states, ownModel: room.model }))
  }
  try {
    if (Ability.isUserLogon()) {
      // The form has neither of them, and what is not sent would be emptied.
      const { description, initMessage } = await APIServer.room(roomId)
      const form = { ...formOf(draft), description, initMessage }
      await tell(roomOf(await APIServer.updateRoom(roomId, form)))
      return
    }
    const known = await chatStore().room(roomId)
    if (!known) return
    const room = {
      ...known,
      name: draft.name || known.name,
      model: draft.model || known.model,
      systemPrompt: draft.systemPrompt || known.systemPrompt,
      maxContext: draft.maxContext,
    }
    await chatStore().updateRoom(room)
    await tell(room)
  } catch (error) {
    emit(new RoomOperationResult(false, { error: resolveError(error) }))
  }
}

/** The server takes vendor and name apart. */
function formOf({ model = '', ...draft }: RoomDraft) {
  const { vendor, name } = splitModel(model)
  return { ...draft, vendor, model: name }
}

async function remove({ roomId }: RoomDeleteEvent, emit: EmitState): Promise<void> {
  emit(new RoomsLoading())
  try {
    if (Ability.isUserLogon()) await APIServer.deleteRoom(roomId)
    else {
      const room = await chatStore().room(roomId)
      if (room && room.category !== 'system') await chatStore().deleteRoom(roomId)
    }
    await showRooms(false, emit)
  } catch (error) {
    emit(new RoomsLoaded([], [], resolveError(error)))
  }
}

async function copy({ ids }: GalleryRoomCopyEvent, emit: EmitState): Promise<void> {
  if (ids.length === 0) return
  try {
    const [first] = await APIServer.copyRoomGallery(ids)
    await showRooms(false, emit)
    if (first !== undefined)
      emit(new RoomOperationResult(true, { redirect: linkTo('/room/:room_id/chat', { roomId: first }) }))
  } catch (error) {
    emit(new RoomCreateError(error))
  }
}

async function createGroup({ name, members }: GroupRoomCreateEvent, emit: EmitState): Promise<void> {
  emit(new RoomsLoading())
  try {
    await APIServer.createGroupRoom({ name, members })
    emit(new GroupRoomUpdateResultState(true))
    await showRooms(false, emit)
  } catch (error) {
    emit(new GroupRoomUpdateResultState(false, error))
    emit(new RoomsLoaded([], [], resolveError(error)))
  }
}

async function updateGroup(event: GroupRoomUpdateEvent, emit: EmitState): Promise<void> {
  const { groupId, name, avatarUrl, members } = event
  emit(new RoomsLoading())
  try {
    await APIServer.updateGroupRoom(groupId, { name, avatarUrl, members })
    emit(new GroupRoomUpdateResultState(true))
  } catch (error) {
    emit(new GroupRoomUpdateResultState(false, error))
  }
}
