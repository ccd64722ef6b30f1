/**
 * Answers, pictures and the words of recordings from the AI server, or from an OpenAI service of the user's own. Every
 * request costs credits and is sent once.
 */
import { encodeJson, logger, provided, RecordReader } from '../../base'
import { SettingRepository, splitModel } from '../../local'
import { device, type PickedFile } from '../../platform'
import { Ability } from '../ability'
import { requireNetwork, withQuery } from '../http/transport'
import { type ChatMessage, chatMessageToJson } from '../records/chat'
import { aiServer, CLIENT_VERSION } from '../server-client'
import { type OnPiece, streamEvents, streamFrames } from './chat-stream'
import { sendOrder } from './orders'
import { ownService, roadTo } from './own-service'

export interface ChatRequest {
  readonly messages: readonly ChatMessage[]
  /** Without its vendor. */
  readonly model: string
  /** The model that was chosen for this question alone. */
  readonly tempModel?: string | undefined
  /** The room on the AI server; none for a room of this device. */
  readonly roomId?: number | undefined
  readonly historyId?: string | undefined
  readonly maxTokens?: number | undefined
  /** "search", "reasoning". */
  readonly flags?: readonly string[] | undefined
  readonly onData: OnPiece
  readonly signal?: AbortSignal | undefined
}

const COMPLETIONS = '/v1/chat/completions'

export class OpenAIRepository {
  static readonly create = (): OpenAIRepository => new OpenAIRepository(provided(SettingRepository))

  readonly #settings: SettingRepository

  constructor(settings: SettingRepository) {
    this.#settings = settings
  }

  static isImageModel(model: string): boolean {
    return model === 'DALL·E'
  }

  /** Completes when the answer has ended, and at once when the signal stops it. */
  async chatStream(request: ChatRequest): Promise<void> {
    const isOwn = Ability.enableLocalOpenAI()
    return !isOwn && Ability.supportWebSocket() ? this.#overSocket(request) : this.#overEvents(request, isOwn)
  }

  /** Gives the addresses of the pictures. */
  async createImage(prompt: string, signal?: AbortSignal): Promise<string[]> {
    const body = { prompt, n: 2, size: '1024x1024', response_format: 'url' }
    const answer = await sendOrder(this.#request('/v1/images/generations', encodeJson(body), signal))
    return answer.list('data', (entry, name) => new RecordReader(entry, name).text('url'))
  }

  async audioTranscription({ name, type, bytes }: PickedFile): Promise<string> {
    const form = new FormData()
    form.append('file', new File([bytes.slice()], name, { type }))
    form.append('model', 'whisper-1')
    return (await sendOrder(this.#request('/v1/audio/transcriptions', form))).text('text')
  }

  #overSocket({ onData, signal, ...request }: ChatRequest): Promise<void> {
    const { protocol, host, pathname } = new URL(aiServer.url)
    const path = pathname.replace(/\/$/, '') + COMPLETIONS
    // A browser's socket has no headers.
    const address = withQuery(`${protocol === 'https:' ? 'wss' : 'ws'}://${host}${path}`, {
      ws: true,
      authorization: aiServer.apiToken,
      'client-version': CLIENT_VERSION,
      'platform-version': device().operatingSystemVersion,
      platform: device().operatingSystem,
      language: aiServer.language,
    })
    const body = {
      model: request.model,
      temp_model: request.tempModel ?? null,
      messages: request.messages.map(chatMessageToJson),
      temperature: 1,
      user: 'user',
      max_tokens: request.maxTokens ?? null,
      n: request.roomId ?? null,
      history_id: request.historyId === undefined ? null : BigInt(request.historyId),
      flags: request.flags ?? null,
    }
    const text = encodeJson(body)
    // The address holds the token: it stands in no log.
    logger.debug(`send chat request: ${text}`)
    return streamFrames(address, text, onData, signal)
  }

  #overEvents({ onData, signal, ...request }: ChatRequest, isOwn: boolean): Promise<void> {
    const body = {
      model: isOwn ? plainModel(request.model) : request.model,
      stream: true,
      messages: request.messages.map(chatMessageToJson),
      temperature: 1,
      // The AI server reads the room here; any other service would give so many answers.
      ...(request.roomId === undefined || isOwn ? {} : { n: request.roomId }),
      ...(request.maxTokens === undefined ? {} : { max_tokens: request.maxTokens }),
      user: 'user',
    }
    const sent = this.#request(COMPLETIONS, encodeJson(body), signal)
    return streamEvents({ ...sent, method: 'POST', isOrder: true }, onData)
  }

  #request(path: string, body: string | FormData, signal?: AbortSignal) {
    const { address, headers } = this.#service()
    return {
      url: address + path,
      headers: typeof body === 'string' ? { 'Content-Type': 'application/json', ...headers } : headers,
      body,
      signal,
    }
  }

  /** Read anew for each request, so that a changed setting counts at once. */
  #service(): { readonly address: string; readonly headers: Readonly<Record<string, string>> } {
    if (Ability.enableLocalOpenAI()) return roadTo(ownService(this.#settings))
    requireNetwork()
    return { address: aiServer.url, headers: aiServer.requestOptions().headers ?? {} }
  }
}

/** Only the AI server knows the entries of its home page, such as "v2@model|openai:gpt-4": others are told the model. */
const plainModel = (model: string): string =>
  model.startsWith('v2@') ? splitModel(model.slice(model.indexOf('|') + 1)).name : model
