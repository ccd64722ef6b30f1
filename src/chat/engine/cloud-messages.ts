/** Brings what the AI server keeps of a conversation to this device. */
import { logger } from '../../base'
import type { Conversation } from '../../local'
import { device } from '../../platform'
import { APIServer, type MessageInServer } from '../../servers'
import { chatStore } from './chat-store'
import { planImport } from './import-plan'

/**
 * Gives whether anything is new here. `isBusy` tells of an answer that came on its way meanwhile: what the server says
 * of it is half a truth, and nothing is taken.
 */
export async function getCloudMessages(conversation: Conversation, isBusy: () => boolean): Promise<boolean> {
  const { chatHistoryId, userId } = conversation
  logger.info(`从网络加载消息记录：${chatHistoryId}`)
  const messages = await readMessages(conversation)
  const first = messages.at(0)
  if (!first?.roomId || isBusy()) return false
  const store = chatStore()
  const local = await store.possibleTwins(conversation, idsOf(messages))
  const plan = planImport(messages, local, { userId, now: device().clock.now() })
  if (!(await store.getChatHistory(conversation))) {
    const { message: title, model, roomId } = messages.find(({ role }) => role === 1) ?? first
    const lastMessage = messages.at(-1)?.message ?? null
    await store.createChatHistory({ userId, roomId, title, model, lastMessage }, chatHistoryId)
  }
  if (plan.known.length + plan.added.length + plan.removed.length === 0) return false
  await store.importMessages(plan)
  logger.info(`插入了 ${plan.added.length} 条网络消息`)
  return true
}

/** No more are shown at once. */
const MOST_PAGES = 15

/** The newest messages, the oldest first, back to one that is known here: what is between would be missed for good. */
async function readMessages(conversation: Conversation): Promise<MessageInServer[]> {
  const messages = new Map<number, MessageInServer>()
  for (let page = 1; page <= MOST_PAGES; page++) {
    const { data, perPage } = await APIServer.getChatMessages(conversation.chatHistoryId, { page })
    for (const message of data) messages.set(message.id, message)
    if (data.length < perPage) break
    const here = new Set(
      (await chatStore().possibleTwins(conversation, idsOf(data))).map(one => one.serverId),
    )
    if (data.every(({ id, role, message }) => role === 1 || message.trim() === '' || here.has(id))) break
  }
  return [...messages.values()].sort((a, b) => a.id - b.id)
}

/** Theirs, and those of the questions that they answer. */
const idsOf = (messages: readonly MessageInServer[]): number[] =>
  messages.flatMap(({ id, pid }) => (pid > 0 ? [id, pid] : [id]))
