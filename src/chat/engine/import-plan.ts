/**
 * Joins the server's messages of a conversation with those of this device, so that nothing stands there twice: what was
 * asked here is known by its words until it has the server's id.
 */
import { encodeJson } from '../../base'
import { decodeExtra, type Message, type MessageImport } from '../../local'
import type { MessageInServer } from '../../servers'

type StoredMessage = Message & { readonly id: number }

/** Both lists from the oldest to the newest; `local` holds all that could be among those of the server. */
export function planImport(
  server: readonly MessageInServer[],
  local: readonly Message[],
  userId: number | null,
): MessageImport {
  const twins = findTwins(server, local)
  const known = new Map<number, StoredMessage>()
  const added: Message[] = []
  // How far the clock of this device is ahead, as the newest question tells that both sides know.
  const shared = server.findLast(message => message.role === 1 && twins.has(message.id))
  const ahead = shared ? (twins.get(shared.id)?.ts ?? 0) - shared.createdAt : 0

  for (const message of server) {
    const twin = twins.get(message.id)
    if (twin) {
      const text = continues(message.message, twin.text) ? message.message : twin.text
      if (twin.serverId === message.id && twin.text === text) continue
      const now = known.get(twin.id) ?? twin
      // What is whole now has lost the note on why it had broken off.
      const whole = text === twin.text ? now : { ...now, extra: extraWithout(now, 'info') }
      known.set(twin.id, { ...whole, serverId: message.id, text })
      continue
    }
    const isQuestion = message.role === 1
    if (!isQuestion && message.message.trim() === '') continue
    const question = isQuestion ? undefined : twins.get(message.pid)
    const asked = question ?? added.find(({ serverId }) => !isQuestion && serverId === message.pid)
    // An answer stands right behind its question, however long it took.
    added.push(toLocal(message, userId, asked?.ts ? asked.ts + 1 : message.createdAt + ahead))
    if (question) known.set(question.id, answered(known.get(question.id) ?? question))
  }
  return { known: [...known.values()], added }
}

/** The local twin of each server message that has one, by the server's id. */
function findTwins(
  server: readonly MessageInServer[],
  local: readonly Message[],
): ReadonlyMap<number, StoredMessage> {
  const twins = new Map<number, StoredMessage>()
  const free = new Set(local.filter((message): message is StoredMessage => message.id !== null))
  const take = (message: MessageInServer, fits: (candidate: StoredMessage) => boolean) => {
    const candidates = [...free]
    const twin =
      candidates.find(({ serverId }) => serverId === message.id) ??
      candidates.findLast(
        candidate => candidate.serverId === null && !isRefused(candidate) && fits(candidate),
      )
    if (!twin) return
    free.delete(twin)
    twins.set(message.id, twin)
  }
  // From the newest: of questions in the same words, the server's page holds the last ones.
  for (const message of [...server].reverse()) {
    if (message.role !== 1) continue
    take(message, ({ role, text }) => role === 'sender' && text.trim() === message.message.trim())
  }
  for (const message of [...server].reverse()) {
    if (message.role === 1) continue
    const question = twins.get(message.pid)
    take(message, ({ role, refId, text }) => {
      if (role !== 'receiver') return false
      if (question) return refId === question.id
      // The question is not known here, and with it the answer.
      if (server.some(({ id }) => id === message.pid) || message.message.trim() === '') return false
      // A stopped answer is shorter on the side that heard of the stop first.
      return text.trim() !== '' && (continues(message.message, text) || continues(text, message.message))
    })
  }
  return twins
}

/** Whether the one text is the other, or goes on where that ends. */
const continues = (text: string, start: string): boolean => text.trimStart().startsWith(start.trim())

/** Marks a failed question that surely did not reach the server. */
export const REFUSED = 'refused'
const isRefused = (message: Message): boolean => decodeExtra(message)?.[REFUSED] === true

/** A question that failed here and was answered there has not failed. */
function answered(question: StoredMessage): StoredMessage {
  if (question.status !== 2) return question
  return { ...question, status: 1, extra: extraWithout(question, 'error') }
}

function extraWithout(message: Message, key: string): string {
  const { [key]: _, ...extra } = decodeExtra(message) ?? {}
  return encodeJson(extra)
}

function toLocal(message: MessageInServer, userId: number | null, ts: number): Message {
  return {
    id: null,
    userId,
    chatHistoryId: message.chatId,
    role: message.role === 1 ? 'sender' : 'receiver',
    text: message.message,
    type: 'text',
    extra: null,
    model: message.model,
    user: null,
    ts,
    roomId: message.roomId,
    refId: message.pid,
    serverId: message.id,
    status: 1,
    tokenConsumed: message.tokenConsumed,
    quotaConsumed: message.quotaConsumed,
    images: null,
    file: null,
    flags: null,
  }
}
