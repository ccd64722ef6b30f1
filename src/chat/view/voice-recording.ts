/** Speech that is recorded while a finger rests on the button, and the text that is made of it. */
import { logger, MINUTE, SECOND, Store } from '../../base'
import { device, type PickedFile } from '../../platform'
import type { AudioToText } from '../types'

export type VoiceState =
  | { readonly kind: 'idle' }
  /** The microphone is not ready yet. */
  | { readonly kind: 'starting' }
  /** Since when it records, and for how long by now, in milliseconds. */
  | { readonly kind: 'recording'; readonly since: number; readonly elapsed: number }
  | { readonly kind: 'transcribing' }

export interface VoiceCallbacks {
  readonly audioToText: AudioToText
  readonly onText: (text: string) => void
  /** Told the text of what went wrong, or an error. */
  readonly onFailure: (failure: unknown) => void
}

const LONGEST = MINUTE
const IDLE: VoiceState = { kind: 'idle' }

export class VoiceRecording extends Store<VoiceState> {
  readonly #callbacks: VoiceCallbacks
  #timer: ReturnType<typeof setInterval> | undefined
  /** Another number with each press: a microphone that was slow may belong to one that has been given up. */
  #press = 0

  constructor(callbacks: VoiceCallbacks) {
    super(IDLE)
    this.#callbacks = callbacks
  }

  async start(): Promise<void> {
    if (this.state.kind !== 'idle' || this.isClosed) return
    const press = ++this.#press
    this.emit({ kind: 'starting' })
    try {
      await device().recorder.start()
    } catch (error) {
      // Given up before it had begun: that has been told.
      if (press !== this.#press) return
      logger.warn('The recording could not be started', error)
      this.#fail('语音输入失败')
      return
    }
    if (press !== this.#press) return
    const since = device().clock.now()
    this.emit({ kind: 'recording', since, elapsed: 0 })
    this.#timer = setInterval(() => {
      const elapsed = device().clock.now() - since
      if (elapsed >= LONGEST) void this.stop()
      else this.emit({ kind: 'recording', since, elapsed })
    }, 100)
  }

  /** The finger has left the button, or the time is over. What comes after that changes nothing. */
  async stop(): Promise<void> {
    const { state } = this
    if (state.kind === 'starting') {
      this.#press++
      this.#fail('说话时间太短')
      await this.#cancel()
    }
    if (state.kind !== 'recording') return
    clearInterval(this.#timer)
    this.emit({ kind: 'transcribing' })
    let sound: PickedFile
    try {
      sound = await device().recorder.stop()
    } catch (error) {
      logger.warn('The recording is lost', error)
      this.#fail('语音输入失败')
      return
    }
    const seconds = Math.floor((device().clock.now() - state.since) / SECOND)
    if (seconds < 1) this.#fail('说话时间太短')
    else if (seconds > 60) this.#fail('说话时间太长')
    else await this.#transcribe(sound)
  }

  /** Ends a recording that still runs; a text that comes later is dropped. */
  override close(): void {
    const { kind } = this.state
    super.close()
    this.#press++
    clearInterval(this.#timer)
    if (kind === 'starting' || kind === 'recording') void this.#cancel()
  }

  async #transcribe(sound: PickedFile): Promise<void> {
    try {
      const text = await this.#callbacks.audioToText(sound)
      if (this.isClosed) return
      this.emit(IDLE)
      this.#callbacks.onText(text)
    } catch (error) {
      this.#fail(error)
    }
  }

  #fail(failure: unknown): void {
    if (this.isClosed) return
    this.emit(IDLE)
    this.#callbacks.onFailure(failure)
  }

  #cancel(): Promise<void> {
    return device()
      .recorder.cancel()
      .catch(error => logger.warn('The recording could not be ended', error))
  }
}
