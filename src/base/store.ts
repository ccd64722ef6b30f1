/** What screens read and follow: a state, and the word to its subscribers when there is a new one. */
import { callAll } from './global-event'

export abstract class Store<State> {
  #state: State
  #closed = false
  readonly #listeners = new Set<(state: State) => void>()

  constructor(initial: State) {
    this.#state = initial
  }

  get state(): State {
    return this.#state
  }

  get isClosed(): boolean {
    return this.#closed
  }

  /** Somebody follows it, such as a page that shows it. */
  get isWatched(): boolean {
    return this.#listeners.size > 0
  }

  /** Calls the listener after each new state, until the returned function is called. */
  subscribe(listener: (state: State) => void): () => void {
    // Each subscription stands for itself, even when the same listener subscribes twice.
    const entry = (state: State) => listener(state)
    this.#listeners.add(entry)
    return () => this.#listeners.delete(entry)
  }

  /** From here on the state stands still, whatever is still on its way. */
  close(): void {
    this.#closed = true
    this.#listeners.clear()
  }

  protected emit(state: State): void {
    if (this.#closed) return
    this.#state = state
    callAll(this.#listeners, state)
  }
}
