/** Decides who answers a question, and what is sent along with it. */
import { provided, SECOND } from '../../base'
import {
  type Message,
  modelCategory,
  modelName,
  type Room,
  splitModel,
  writeImageFromBase64,
} from '../../local'
import type { PickedFile } from '../../platform'
import {
  type ChatMessage,
  type ChatStreamRespData,
  DeepAIRepository,
  endedTask,
  LanguageText,
  OpenAIRepository,
  RequestError,
  StabilityAIRepository,
} from '../../servers'
import { answerError } from './answer-error'
import { stoppable } from './stoppable'

export interface Question {
  /** The conversation so far; the new question is its last message. */
  readonly history: readonly Message[]
  /** With the model that is to answer. */
  readonly room: Room
  /** The room is one of this device, which the server does not know. */
  readonly isLocalRoom: boolean
  readonly historyId: string
  readonly tempModel?: string | undefined
  readonly onData: (piece: ChatStreamRespData) => void
  /** Stops the answer at once. */
  readonly signal: AbortSignal
}

export const ModelResolver = {
  /** Completes when the answer has ended or been stopped; fails when it broke off. */
  async request(question: Question): Promise<void> {
    await stoppable(roadOf(question.room)(question), question.signal)
  },

  /** Fails with a text for the user. */
  async audioToText(recording: PickedFile): Promise<string> {
    try {
      return await provided(OpenAIRepository).audioTranscription(recording)
    } catch (error) {
      const message = answerError(error, { isChat: false })
      throw message instanceof LanguageText ? message : new RequestError(message, { cause: error })
    }
  },
}

type Road = (question: Question) => Promise<void>

function roadOf(room: Room): Road {
  const vendor = modelCategory(room)
  if (vendor === 'deepai') return askDeepAI
  if (vendor === 'stabilityai') return askStabilityAI
  return OpenAIRepository.isImageModel(modelName(room)) ? askForPictures : askChat
}

const askChat: Road = ({ history, room, isLocalRoom, historyId, tempModel, onData, signal }) =>
  provided(OpenAIRepository).chatStream({
    messages: requestContext(room, history),
    model: modelName(room),
    roomId: isLocalRoom ? undefined : (room.id ?? undefined),
    maxTokens: room.maxTokens ?? undefined,
    flags: history.at(-1)?.flags ?? undefined,
    historyId,
    tempModel: tempModel && splitModel(tempModel).name,
    onData,
    signal,
  })

const askForPictures: Road = async ({ history, onData, signal }) => {
  const addresses = await provided(OpenAIRepository).createImage(textOf(history), signal)
  for (const address of addresses) onData({ content: picture(address) })
}

const askStabilityAI: Road = async ({ history, room, onData, signal }) => {
  const service = provided(StabilityAIRepository)
  const prompts = [{ text: textOf(history), weight: 0.5 }]
  if (!service.selfHosted) {
    return waitForTask(await service.createImageBase64Async(modelName(room), prompts, signal), onData, signal)
  }
  for (const image of await service.createImageBase64(modelName(room), prompts, signal)) {
    onData({ content: picture(await writeImageFromBase64(image)) })
  }
}

const askDeepAI: Road = async ({ history, room, onData, signal }) => {
  const service = provided(DeepAIRepository)
  if (!service.selfHosted) {
    return waitForTask(await service.paintingAsync(modelName(room), textOf(history), signal), onData, signal)
  }
  const { id, outputUrl } = await service.painting(modelName(room), textOf(history), signal)
  onData({ content: picture(outputUrl, id) })
}

const textOf = (history: readonly Message[]): string => history.at(-1)?.text ?? ''
const picture = (address: string, name = 'image'): string => `\n![${name}](${address})\n`

/** What a model reads: the room's instructions, the last messages of this context, and the question. */
export function requestContext(room: Room, history: readonly Message[]): ChatMessage[] {
  const start = history.findLastIndex(({ type }) => type === 'contextBreak') + 1
  const messages = history
    .slice(start)
    .filter(({ type }) => !['system', 'timeline', 'contextBreak', 'initMessage'].includes(type))
    .filter(({ status }) => status !== 2)
    .filter(({ role, text }) => role === 'sender' || text.trim() !== '')
    .filter(isNotRepeated)
    .slice(-Math.max(1, 2 * room.maxContext))
  return [{ role: 'system', content: room.systemPrompt ?? '' }, ...messages.map(toChatMessage)]
}

/** A question that got no answer, and was asked again in the same words, is read once. */
const isNotRepeated = ({ role, text }: Message, index: number, all: readonly Message[]): boolean =>
  role === 'receiver' ||
  all[index + 1]?.role === 'receiver' ||
  !all.slice(index + 1).some(later => later.role === 'sender' && later.text === text)

const toChatMessage = ({ role, text, images, file }: Message): ChatMessage => ({
  role: role === 'receiver' ? 'assistant' : 'user',
  content: text,
  ...(images ? { images } : {}),
  ...(file ? { file } : {}),
})

const PATIENCE = { firstWait: 10 * SECOND, pause: 5 * SECOND, mostReads: 12 }

async function waitForTask(id: string, onData: Question['onData'], signal: AbortSignal): Promise<void> {
  const task = await endedTask(id, PATIENCE, signal)
  if (signal.aborted) return
  if (!task) throw new Error('Response timeout')
  if (task.status === 'failed') throw new Error(`Response failed: ${(task.errors ?? []).join('\n')}`)
  for (const address of task.resources ?? []) onData({ content: picture(address) })
}
