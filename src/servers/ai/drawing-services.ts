/**
 * The two drawing services: through the AI server, which draws in a task of its own, or with the user's own account at
 * the service, which answers with the picture. Every request costs credits and is sent once.
 */
import { configuration, encodeJson, provided, RecordReader } from '../../base'
import { SettingRepository } from '../../local'
import { type FormFields, multipartForm, requireNetwork } from '../http/transport'
import { aiServer } from '../server-client'
import { sendOrder } from './orders'
import { ownAddress } from './own-service'

export interface StabilityAIPrompt {
  readonly text: string
  readonly weight: number
}

export interface DeepAIPaintResult {
  readonly id: string
  readonly outputUrl: string
}

export class StabilityAIRepository {
  static readonly create = (): StabilityAIRepository => new StabilityAIRepository(provided(SettingRepository))

  readonly #settings: SettingRepository

  constructor(settings: SettingRepository) {
    this.#settings = settings
  }

  get selfHosted(): boolean {
    return this.#settings.boolDefault('stabilityai-self-hosted')
  }

  /** Gives the id of the task on the AI server. */
  async createImageBase64Async(
    model: string,
    prompts: readonly StabilityAIPrompt[],
    signal?: AbortSignal,
  ): Promise<string> {
    requireNetwork()
    const url = `${aiServer.url}/v1/stabilityai/images/${encodeURIComponent(model)}/text-to-image-async`
    const headers = { ...JSON_HEADERS, ...aiServer.requestOptions().headers }
    const answer = await sendOrder({ url, headers, body: order(model, prompts), signal })
    return answer.text('task_id')
  }

  /** Gives the pictures in base64, drawn by the service itself. */
  async createImageBase64(
    model: string,
    prompts: readonly StabilityAIPrompt[],
    signal?: AbortSignal,
  ): Promise<string[]> {
    const address = ownAddress(this.#settings.get('stabilityai-url'), configuration().stabilityaiAddress)
    const organization = this.#settings.get('stabilityai-organization')
    const headers = {
      ...JSON_HEADERS,
      Authorization: `Bearer ${this.#settings.stringDefault('stabilityai-token', '')}`,
      ...(organization ? { Organization: organization } : {}),
    }
    const url = `${address}/v1/generation/${encodeURIComponent(model)}/text-to-image`
    const answer = await sendOrder({ url, headers, body: order(model, prompts), signal })
    return answer.list('artifacts', (entry, name) => new RecordReader(entry, name).text('base64'))
  }
}

export class DeepAIRepository {
  static readonly create = (): DeepAIRepository => new DeepAIRepository(provided(SettingRepository))

  readonly #settings: SettingRepository

  constructor(settings: SettingRepository) {
    this.#settings = settings
  }

  get selfHosted(): boolean {
    return this.#settings.boolDefault('deepai-self-hosted')
  }

  /** Gives the id of the task on the AI server. */
  async paintingAsync(model: string, prompt: string, signal?: AbortSignal): Promise<string> {
    requireNetwork()
    const url = `${aiServer.url}/v1/deepai/images/${encodeURIComponent(model)}/text-to-image-async`
    const headers = aiServer.requestOptions().headers ?? {}
    const answer = await sendOrder({ url, headers, body: multipartForm(painting(prompt)), signal })
    return answer.text('task_id')
  }

  /** Drawn by the service itself. */
  async painting(model: string, prompt: string, signal?: AbortSignal): Promise<DeepAIPaintResult> {
    const address = ownAddress(this.#settings.get('deepai-url'), configuration().deepaiAddress)
    const headers = { 'api-key': this.#settings.stringDefault('deepai-token', '') }
    const url = `${address}/api/${encodeURIComponent(model)}`
    const answer = await sendOrder({ url, headers, body: multipartForm(painting(prompt)), signal })
    return { id: answer.text('id'), outputUrl: answer.text('output_url') }
  }
}

const JSON_HEADERS = { Accept: 'application/json', 'Content-Type': 'application/json' }

function order(model: string, prompts: readonly StabilityAIPrompt[]): string {
  const side = model.includes('-768-') ? 768 : 512
  const sizes = { width: side, height: side }
  return encodeJson({ ...sizes, cfg_scale: 7, samples: 1, seed: 0, steps: 30, text_prompts: prompts })
}

const painting = (text: string): FormFields => ({ text, grid_size: 1, width: 512, height: 512 })
