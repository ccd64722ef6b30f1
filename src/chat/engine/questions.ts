/** Questions on their way into a conversation. */
import { MINUTE } from '../../base'
import { type Conversation, decodeExtra, type Message } from '../../local'
import { type CivilTime, device } from '../../platform'
import { chatStore } from './chat-store'
import { REFUSED, type StoredMessage } from './import-plan'

/** After so long a silence the conversation shows the time. */
const SILENCE = 181 * MINUTE

/**
 * Puts a question at the end of the conversation: a new one, or one that has failed and is asked again. A failed question
 * that stands last is also asked again by whoever writes the same words once more.
 */
export async function storeQuestion(
  question: Message,
  conversation: Conversation,
  roomId: number,
): Promise<StoredMessage> {
  const store = chatStore()
  const last = await store.getLastMessage(conversation)
  const id = question.id || (last && isAskedAgain(last, question) ? last.id : null)
  const now = device().clock.now()
  const place = { ...conversation, roomId, refId: null, serverId: null, extra: null }
  // Messages stand in the order of their times, also when the clock has been set back.
  const ts = Math.max(now, (last?.ts ?? 0) + 1)
  if (!last?.ts || now - last.ts >= SILENCE) {
    const text = timeText(device().clock.civil())
    await store.sendMessage({ ...EMPTY, ...place, role: 'receiver', type: 'timeline', text, ts })
  }
  const asked = { ...question, ...place, id, ts: ts + 1, status: 0 }
  if (id === null) return store.sendMessage(asked)
  // Where the server has it, it stands on all other devices, too.
  if (last?.id !== id && question.serverId !== null)
    await store.sendMessage({ ...question, status: 1, extra: null })
  await store.updateMessage(asked)
  return { ...asked, id }
}

/** Nothing has come of the last question, and this is the same one. */
const isAskedAgain = (last: Message, { text, images }: Message): boolean =>
  last.role === 'sender' &&
  last.status !== 0 &&
  last.text.trim() === text.trim() &&
  String(last.images ?? []) === String(images ?? [])

/** The last question, when it has failed and this one is in its words. */
export async function failedBefore(
  question: Message,
  conversation: Conversation,
): Promise<Message | undefined> {
  const last = await chatStore().getLastMessage(conversation)
  return last?.status === 2 && isAskedAgain(last, question) ? last : undefined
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
