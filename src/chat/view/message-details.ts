/** What a message carries besides its text, read from the JSON texts that the engine and the server have written. */
import { decodeJson, type JsonRecord, logger } from '../../base'
import type { Message } from '../../local'
import type { ChatShareMessage, ShownMessage } from '../types'

export interface MessageDetails {
  /** Stands behind the mark of an answer. */
  readonly info: string
  readonly reasoning: string
  /** "thinking" while the model reasons, "thinking-done" after it; nothing for a model that does not show it. */
  readonly thinking: string | undefined
  /** In seconds; 0 when it is not known. */
  readonly thinkingTime: number
  /** Why a question failed: the key of a text, or a text. */
  readonly error: string
}

/** What is missing or of another kind counts as empty. */
export function detailsOf({ extra }: Pick<Message, 'extra'>): MessageDetails {
  const values = decoded(extra)
  const textAt = (key: string) => (typeof values[key] === 'string' ? values[key] : '')
  const states = Array.isArray(values.states) ? values.states : []
  const time = Number(values.thinking_time_consumed)
  return {
    info: textAt('info'),
    reasoning: textAt('reasoning'),
    thinking: states.length === 0 ? undefined : String(states.at(-1)),
    thinkingTime: Number.isFinite(time) ? time : 0,
    error: textAt('error'),
  }
}

/** The name of an attached file; nothing when its description cannot be read. */
export function fileNameOf(file: string): string | undefined {
  const { name } = decoded(file)
  return typeof name === 'string' ? name : undefined
}

function decoded(json: string | null): JsonRecord {
  if (!json) return {}
  try {
    const value = decodeJson(json)
    return typeof value === 'object' && value !== null ? (value as JsonRecord) : {}
  } catch (error) {
    logger.warn('The details of a message cannot be read', error)
    return {}
  }
}

export function shareMessageOf({ message }: ShownMessage): ChatShareMessage {
  return {
    content: message.text,
    isReceiver: message.role === 'receiver',
    images: message.images ?? undefined,
  }
}

/** A question with its answers, or an answer with its question. */
export function messagesToShare(shown: ShownMessage, all: readonly ShownMessage[]): ChatShareMessage[] {
  const { message } = shown
  const together =
    message.role === 'receiver'
      ? [message.refId === null ? undefined : all.find(other => other.message.id === message.refId), shown]
      : [shown, ...all.filter(other => message.id !== null && other.message.refId === message.id)]
  return together.filter(part => part !== undefined).map(shareMessageOf)
}
