/** Questions on their way into a conversation. */

import { MINUTE } from '../../base'
import { type Conversation, decodeExtra, type Message } from '../../local'
import { type CivilTime, device } from '../../platform'
import type { StoredMessage } from './answering'
import { chatStore } from './chat-store'
import { REFUSED } from './import-plan'

/** After so long a silence the conversation shows the time. */
const SILENCE = 181 * MINUTE

/** Stores a new question at the end of the conversation. */
export async function storeQuestion(
  question: Message,
  conversation: Conversation,
  roomId: number,
): Promise<StoredMessage> {
  const store = chatStore()
  const last = await store.getLastMessage(conversation)
  const now = device().clock.now()
  const place = { ...conversation, roomId, refId: null, serverId: null, extra: null }
  // Messages stand in the order of their times, also when the clock has been set back.
  const ts = Math.max(now, (last?.ts ?? 0) + 1)
  if (!last?.ts || now - last.ts >= SILENCE) {
    const text = timeText(device().clock.civil())
    await store.sendMessage({ ...EMPTY, ...place, role: 'receiver', type: 'timeline', text, ts })
  }
  return store.sendMessage({ ...question, ...place, ts: ts + 1, status: 0 })
}

/** Takes a failed question up again: itself when it is the last of its conversation, else a copy at the end. */
export async function takeUpAgain(failed: StoredMessage, conversation: Conversation): Promise<StoredMessage> {
  const last = await chatStore().getLastMessage(conversation)
  if (last?.id !== failed.id) return storeQuestion(failed, conversation, failed.roomId ?? 0)
  const question = { ...failed, status: 0, extra: null }
  await chatStore().updateMessage(question)
  return question
}

/** The question has surely not reached the server. */
export const wasRefused = (question: Message): boolean => decodeExtra(question)?.[REFUSED] === true

const EMPTY = {
  id: null,
  model: null,
  user: null,
  status: 1,
  tokenConsumed: null,
  quotaConsumed: null,
  images: null,
  file: null,
  flags: null,
}

function timeText({ year, month, day, hour, minute }: CivilTime): string {
  const two = (value: number) => String(value).padStart(2, '0')
  return `${year}-${two(month)}-${two(day)} ${two(hour)}:${two(minute)}`
}
