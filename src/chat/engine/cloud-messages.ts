/** Brings what the AI server keeps of a conversation to this device. */
import { logger } from '../../base'
import type { Conversation } from '../../local'
import { APIServer } from '../../servers'
import { chatStore } from './chat-store'
import { planImport } from './import-plan'

/**
 * Gives whether anything is new here. `isBusy` tells of an answer that came on its way meanwhile: what the server says
 * of it is half a truth, and nothing is taken.
 */
export async function getCloudMessages(conversation: Conversation, isBusy: () => boolean): Promise<boolean> {
  const { chatHistoryId, userId } = conversation
  logger.info(`从网络加载消息记录：${chatHistoryId}`)
  const { data } = await APIServer.getChatMessages(chatHistoryId)
  const messages = [...data].sort((a, b) => a.id - b.id)
  const first = messages.at(0)
  if (!first?.roomId || isBusy()) return false
  const store = chatStore()
  const local = await store.possibleTwins(
    conversation,
    messages.map(({ id }) => id),
  )
  const plan = planImport(messages, local, userId)
  if (!(await store.getChatHistory(conversation))) {
    const { message: title, model, roomId } = messages.find(({ role }) => role === 1) ?? first
    const lastMessage = messages.at(-1)?.message ?? null
    await store.createChatHistory({ userId, roomId, title, model, lastMessage }, chatHistoryId)
  }
  if (plan.known.length + plan.added.length === 0) return false
  await store.importMessages(plan)
  logger.info(`插入了 ${plan.added.length} 条网络消息`)
  return true
}
