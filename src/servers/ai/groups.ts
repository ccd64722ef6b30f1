/** Group chats: several models answer one question, and the server keeps the conversation. */
import { HttpClient } from '../http/http-client'
import { type OffsetPageData, readOffsetPageData } from '../records/paging'
import {
  ChatGroup,
  type GroupChatSendRequest,
  GroupChatSendResponse,
  GroupMember,
  GroupMessage,
  groupChatSendRequestToJson,
} from '../records/rooms'
import { aiServer } from '../server-client'
import { integerIn, listIn, nothing, recordIn } from './parsers'

export interface GroupForm {
  readonly name: string
  readonly members: readonly GroupMember[]
  readonly avatarUrl?: string | null | undefined
}

/** Gives the id of the new group. */
export function createGroupRoom(form: Omit<GroupForm, 'avatarUrl'>): Promise<number> {
  const created = aiServer.sendPostJSONRequest('/v1/group-chat', integerIn('group_id'), groupBody(form))
  return created.finally(HttpClient.cleanCache)
}

export function updateGroupRoom(groupId: number, form: GroupForm): Promise<void> {
  const updated = aiServer.sendPutJSONRequest(`/v1/group-chat/${groupId}`, nothing, groupBody(form))
  return updated.finally(HttpClient.cleanCache)
}

export function chatGroup(groupId: number, { cache = true } = {}): Promise<ChatGroup> {
  return aiServer.sendCachedGetRequest(`/v1/group-chat/${groupId}`, ChatGroup.fromJson, {
    forceRefresh: !cache,
  })
}

/** Every member that is named answers, and every answer is paid for. */
export function chatGroupSendMessage(
  groupId: number,
  request: GroupChatSendRequest,
): Promise<GroupChatSendResponse> {
  const body = groupChatSendRequestToJson(request)
  return aiServer.sendPostJSONRequest(
    `/v1/group-chat/${groupId}/chat`,
    GroupChatSendResponse.fromJson,
    body,
    { isOrder: true },
  )
}

export function chatGroupSendSystemMessage(groupId: number, messageType: string): Promise<GroupMessage> {
  const fields = { message_type: messageType, message: 'context-break-message' }
  return aiServer.sendPostRequest(
    `/v1/group-chat/${groupId}/chat-system`,
    recordIn('data', GroupMessage),
    fields,
  )
}

/** The present state of some messages, to see which answers have come. */
export function chatGroupMessageStatus(groupId: number, ids: readonly number[]): Promise<GroupMessage[]> {
  return aiServer.sendGetRequest(`/v1/group-chat/${groupId}/chat-messages`, listIn('data', GroupMessage), {
    queryParameters: { message_ids: ids.join(',') },
  })
}

export function chatGroupMessages(groupId: number): Promise<OffsetPageData<GroupMessage>> {
  const parse = (data: unknown) => readOffsetPageData(data, GroupMessage.fromJson)
  return aiServer.sendGetRequest(`/v1/group-chat/${groupId}/messages`, parse, {
    queryParameters: { start_id: 0 },
    mustBeNew: true,
  })
}

export function chatGroupDeleteMessage(groupId: number, messageId: number): Promise<void> {
  return aiServer.sendDeleteRequest(`/v1/group-chat/${groupId}/chat/${messageId}`)
}

export function chatGroupDeleteAllMessages(groupId: number): Promise<void> {
  return aiServer.sendDeleteRequest(`/v1/group-chat/${groupId}/all-chat`)
}

function groupBody({ name, members, avatarUrl = null }: GroupForm) {
  return { name, avatar_url: avatarUrl, members: members.map(GroupMember.toJson) }
}
