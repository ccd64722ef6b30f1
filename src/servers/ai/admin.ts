/** What administrators of the AI server may do. */
import type { RecordType } from '../../base'
import { HttpClient } from '../http/http-client'
import { QuotaResp } from '../records/account'
import {
  AdminChannel,
  AdminChannelAddReq,
  AdminChannelType,
  type AdminChannelUpdateReq,
  AdminModel,
  AdminModelAddReq,
  AdminModelUpdateReq,
  AdminPaymentHistory,
  AdminUser,
  OrderStatisticsData,
} from '../records/admin'
import { type PagedData, readPagedData } from '../records/paging'
import { GroupMessage, MessageInServer, RoomInServer } from '../records/rooms'
import { aiServer } from '../server-client'
import { listIn, nothing, recordIn } from './parsers'

/** A page of a list that can be searched. */
export interface AdminPage {
  readonly page: number
  readonly perPage: number
  readonly keyword?: string | undefined
}

export interface QuotaGrant {
  readonly userId: number
  readonly quota: number
  /** In hours. */
  readonly validPeriod: number
  readonly note: string
}

export function adminChannelTypes(): Promise<AdminChannelType[]> {
  return aiServer.sendCachedGetRequest('/v1/admin/channel-types', listIn('data', AdminChannelType))
}

export function adminChannels(): Promise<AdminChannel[]> {
  return aiServer.sendGetRequest('/v1/admin/channels', listIn('data', AdminChannel))
}

/** All that can serve a model: the channels, then the kinds of channel, which have no id. */
export async function adminChannelsAgg(): Promise<AdminChannel[]> {
  const channels = await adminChannels()
  const types = await adminChannelTypes()
  const kinds = types.map(({ name, display }) => AdminChannel.fromJson({ name: display ?? name, type: name }))
  return [...channels, ...kinds]
}

export function adminChannel(id: number): Promise<AdminChannel> {
  return aiServer.sendGetRequest(`/v1/admin/channels/${id}`, recordIn('data', AdminChannel))
}

export function adminCreateChannel(request: AdminChannelAddReq): Promise<void> {
  return changing(
    aiServer.sendPostJSONRequest('/v1/admin/channels', nothing, AdminChannelAddReq.toJson(request)),
  )
}

export function adminUpdateChannel(id: number, request: AdminChannelUpdateReq): Promise<void> {
  return changing(
    aiServer.sendPutJSONRequest(`/v1/admin/channels/${id}`, nothing, AdminChannelAddReq.toJson(request)),
  )
}

export function adminDeleteChannel(id: number): Promise<void> {
  return changing(aiServer.sendDeleteRequest(`/v1/admin/channels/${id}`))
}

export function adminModels(): Promise<AdminModel[]> {
  return aiServer.sendGetRequest('/v1/admin/models', listIn('data', AdminModel), {
    queryParameters: { sort: 'id:desc' },
  })
}

export function adminModel(id: string): Promise<AdminModel> {
  return aiServer.sendGetRequest(modelPath(id), recordIn('data', AdminModel))
}

export function adminCreateModel(request: AdminModelAddReq): Promise<void> {
  return changing(aiServer.sendPostJSONRequest('/v1/admin/models', nothing, AdminModelAddReq.toJson(request)))
}

export function adminUpdateModel(id: string, request: AdminModelUpdateReq): Promise<void> {
  return changing(aiServer.sendPutJSONRequest(modelPath(id), nothing, AdminModelUpdateReq.toJson(request)))
}

export function adminDeleteModel(id: string): Promise<void> {
  return changing(aiServer.sendDeleteRequest(modelPath(id)))
}

export function adminUsers(page: AdminPage): Promise<PagedData<AdminUser>> {
  return getPage('/v1/admin/users', AdminUser, page)
}

export function adminUser(id: number): Promise<AdminUser> {
  return aiServer.sendGetRequest(`/v1/admin/users/${id}`, recordIn('data', AdminUser))
}

export function adminUserQuota(id: number): Promise<QuotaResp> {
  return aiServer.sendGetRequest(`/v1/admin/quotas/users/${id}`, QuotaResp.fromJson, { mustBeNew: true })
}

export function adminUserQuotaAssign(grant: QuotaGrant): Promise<void> {
  const { userId, quota, validPeriod, note } = grant
  return changing(
    aiServer.sendPostJSONRequest(
      '/v1/admin/quotas/assign',
      nothing,
      { user_id: userId, quota, valid_period: validPeriod, note },
      { isOrder: true },
    ),
  )
}

export function adminUserRooms(userId: number): Promise<RoomInServer[]> {
  return aiServer.sendGetRequest(`/v1/admin/messages/${userId}/rooms`, listIn('data', RoomInServer))
}

export function adminUserRoom(userId: number, roomId: number): Promise<RoomInServer> {
  return aiServer.sendGetRequest(roomPath(userId, roomId), recordIn('data', RoomInServer))
}

export function adminUserRoomMessages(userId: number, roomId: number): Promise<MessageInServer[]> {
  return aiServer.sendGetRequest(`${roomPath(userId, roomId)}/messages`, listIn('data', MessageInServer))
}

export function adminUserRoomGroupMessages(userId: number, roomId: number): Promise<GroupMessage[]> {
  return aiServer.sendGetRequest(`${roomPath(userId, roomId)}/group-messages`, listIn('data', GroupMessage))
}

export function adminRecentlyMessages(page: AdminPage): Promise<PagedData<MessageInServer>> {
  return getPage('/v1/admin/recent-messages', MessageInServer, page)
}

export function adminPaymentHistories(page: AdminPage): Promise<PagedData<AdminPaymentHistory>> {
  return getPage('/v1/admin/payments/histories', AdminPaymentHistory, page)
}

/** Dates as "2024-05-01", both included. */
export function adminOrderStatisticsByDay(
  startDate: string,
  endDate: string,
): Promise<OrderStatisticsData[]> {
  const parse = (data: unknown) => (data ? listIn('data', OrderStatisticsData, [])(data) : [])
  return aiServer.sendGetRequest('/v1/admin/payments/historiesbyday', parse, {
    queryParameters: { start_date: startDate, end_date: endDate },
  })
}

export function adminSettingsReload(): Promise<void> {
  return changing(aiServer.sendPostRequest('/v1/admin/settings/reload', nothing))
}

/** Takes a user's creation out of the public gallery for good. */
export function forbidCreativeHistoryItem(id: number): Promise<void> {
  return changing(aiServer.sendPutRequest(`/v1/admin/creative-island/histories/${id}/forbid`, nothing))
}

/** Answers from before a change would show the old entry as the stored one, and the next save would bring it back. */
const changing = (request: Promise<void>): Promise<void> => request.finally(HttpClient.cleanCache)

const modelPath = (id: string) => `/v1/admin/models/${encodeURIComponent(id)}`
const roomPath = (userId: number, roomId: number) => `/v1/admin/messages/${userId}/rooms/${roomId}`

function getPage<T>(
  path: string,
  type: RecordType<T>,
  { page, perPage, keyword }: AdminPage,
): Promise<PagedData<T>> {
  return aiServer.sendGetRequest(path, data => readPagedData(data, type.fromJson), {
    queryParameters: { page, per_page: perPage, keyword },
  })
}
