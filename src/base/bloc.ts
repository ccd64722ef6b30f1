/** The base of all state machines: events go in through `add`, states come out to the subscribers. */
import { callAll } from './global-event'

type EventClass<E> = abstract new (...args: never[]) => E
export type Emit<S> = (state: S) => void
type Handler<E, S> = (event: E, emit: Emit<S>) => void | Promise<void>

export abstract class Bloc<Event extends object, State> {
  #state: State
  #closed = false
  readonly #handlers: { type: EventClass<Event>; handle: Handler<Event, State> }[] = []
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

  /** Handles an event; completes when its handler has. A machine that has closed ignores events. */
  async add(event: Event): Promise<void> {
    if (this.#closed) return
    const entry = this.#handlers.find(handler => event instanceof handler.type)
    if (!entry) throw new Error(`${this.constructor.name} has no handler for ${event.constructor.name}`)
    await entry.handle(event, state => this.emit(state))
  }

  /** Calls the listener after each new state, until the returned function is called. */
  subscribe(listener: (state: State) => void): () => void {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  close(): void {
    this.#closed = true
    this.#listeners.clear()
  }

  protected on<E extends Event>(type: EventClass<E>, handle: Handler<E, State>): void {
    this.#handlers.push({ type, handle: handle as Handler<Event, State> })
  }

  protected emit(state: State): void {
    if (this.#closed) return
    this.#state = state
    callAll(this.#listeners, state)
  }
}
