/** The user's rooms on the AI server, and the templates from which new ones are made. */
import { HOUR, RecordReader } from '../../base'
import { HttpClient } from '../http/http-client'
import { RoomGalleryResponse, RoomInServer, RoomsResponse } from '../records/rooms'
import { aiServer } from '../server-client'
import { integerIn, listIn } from './parsers'

/** What the user sets for a room. */
export interface RoomForm {
  readonly name: string
  /** The model without its vendor, unless it is a home model: "v2@…" goes whole, without a vendor. */
  readonly model: string
  readonly vendor: string
  readonly description?: string | null | undefined
  readonly systemPrompt?: string | null | undefined
  readonly avatarUrl?: string | null | undefined
  readonly avatarId?: number | null | undefined
  readonly maxContext?: number | undefined
  readonly initMessage?: string | null | undefined
}

export function rooms({ cache = true } = {}): Promise<RoomsResponse> {
  return aiServer.sendCachedGetRequest('/v2/rooms', RoomsResponse.fromJson, { forceRefresh: !cache })
}

/** Waits for a list of the characters that were used last. */
export function recentRooms(): Promise<RoomInServer[]> {
  return aiServer.sendGetRequest('/v2/rooms/recent', listIn('data', RoomInServer))
}

export function room(id: number, { cache = true } = {}): Promise<RoomInServer> {
  return aiServer.sendCachedGetRequest(`/v1/rooms/${id}`, RoomInServer.fromJson, {
    duration: 2 * HOUR,
    forceRefresh: !cache,
  })
}

/** Gives the id of the new room. */
export function createRoom(form: RoomForm): Promise<number> {
  const created = aiServer.sendPostRequest('/v1/rooms', integerIn('id'), roomFields(form))
  return created.finally(HttpClient.cleanCache)
}

export function updateRoom(id: number, form: RoomForm): Promise<RoomInServer> {
  const updated = aiServer.sendPutRequest(`/v1/rooms/${id}`, RoomInServer.fromJson, roomFields(form))
  return updated.finally(HttpClient.cleanCache)
}

export function deleteRoom(id: number): Promise<void> {
  return aiServer.sendDeleteRequest(`/v1/rooms/${id}`).finally(HttpClient.cleanCache)
}

/** All templates. It waits for a page of their own; the list of rooms brings those that are suggested. */
export function roomGalleries(): Promise<RoomGalleryResponse> {
  return aiServer.sendCachedGetRequest('/v1/room-galleries', RoomGalleryResponse.fromJson)
}

/** Makes rooms from templates and gives their ids. */
export function copyRoomGallery(ids: readonly number[]): Promise<number[]> {
  const parse = (data: unknown) => new RecordReader(data, 'Answer').list('ids', Number)
  return aiServer.sendPostRequest('/v1/room-galleries/copy', parse, { ids: ids.join(',') })
}

function roomFields(form: RoomForm) {
  return {
    name: form.name,
    model: form.model,
    vendor: form.vendor,
    description: form.description,
    system_prompt: form.systemPrompt,
    avatar_url: form.avatarUrl,
    avatar_id: form.avatarId,
    max_context: form.maxContext,
    init_message: form.initMessage,
  }
}
