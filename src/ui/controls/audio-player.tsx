/** Plays spoken answers one after another, and shows that it does. It waits for a conversation that has answers spoken. */
import { DotLoading } from 'antd-mobile'
import { logger } from '../../base'
import styles from './audio-player.module.css'

export class AudioPlayerController {
  /** Addresses of sounds. */
  readonly queue: string[] = []
  onStart: (() => void) | undefined
  /** Called when the last sound has ended, and when the playing was stopped. */
  onComplete: (() => void) | undefined
  /** Told whether an answer is being turned into speech. */
  onLoading: ((loading: boolean) => void) | undefined
  #position = 0
  readonly #player: HTMLAudioElement

  constructor(player = new Audio()) {
    this.#player = player
    player.addEventListener('ended', this.#goOn)
  }

  async playNextAudioForPlayer(): Promise<void> {
    const address = this.queue[this.#position]
    if (address === undefined) return
    this.#player.src = address
    await this.#player.play()
    this.#position += 1
  }

  async stop(): Promise<void> {
    this.#player.pause()
    this.onComplete?.()
  }

  dispose(): void {
    this.#player.removeEventListener('ended', this.#goOn)
    this.#player.pause()
    this.#player.removeAttribute('src')
  }

  readonly #goOn = (): void => {
    if (this.#position >= this.queue.length) this.onComplete?.()
    else {
      this.playNextAudioForPlayer().catch(error => {
        logger.warn('A spoken answer could not be played', error)
        this.onComplete?.()
      })
    }
  }
}

export function EnhancedAudioPlayer(props: {
  readonly controller: AudioPlayerController
  /** The speech is still being made. */
  readonly loading: boolean
}) {
  if (props.loading) {
    return (
      <div className={styles.player} role="status">
        <span className={styles.waiting}>
          语音合成中，请稍候
          <DotLoading color="currentColor" />
        </span>
      </div>
    )
  }
  return (
    <div className={styles.player}>
      <span className={styles.wave}>
        <i />
        <i />
        <i />
      </span>
      <button type="button" className={styles.stop} onClick={() => void props.controller.stop()}>
        <svg
          viewBox="0 0 24 24"
          width="16"
          height="16"
          fill="none"
          stroke="currentColor"
          strokeWidth="1.8"
          aria-hidden
        >
          <circle cx="12" cy="12" r="9" />
          <rect x="9" y="9" width="6" height="6" fill="currentColor" stroke="none" />
        </svg>
        停止
      </button>
    </div>
  )
}
