/** What the AI server keeps of conversations, and small services for them. */
import { FreeModelCount } from '../records/account'
import { TranslateText } from '../records/chat'
import { type PagedData, readPagedData } from '../records/paging'
import { MessageInServer } from '../records/rooms'
import { aiServer } from '../server-client'
import { listIn } from './parsers'

/** The messages of a conversation as the server has them, the newest page first. */
export function getChatMessages(
  historyId: string,
  { page = 1, perPage = 20 } = {},
): Promise<PagedData<MessageInServer>> {
  const parse = (data: unknown) => readPagedData(data, MessageInServer.fromJson)
  return aiServer.sendGetRequest('/v1/messages/history', parse, {
    queryParameters: { history_id: historyId, page, per_page: perPage },
    mustBeNew: true,
  })
}

export function freeChatCounts(): Promise<FreeModelCount[]> {
  return aiServer.sendGetRequest('/public/info/free-chat-counts', listIn('data', FreeModelCount))
}

export function translate(text: string): Promise<TranslateText> {
  return aiServer.sendPostRequest('/v1/translate/', TranslateText.fromJson, { text, from: 'auto' })
}
