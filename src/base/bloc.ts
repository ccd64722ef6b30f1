/** The base of all state machines: a store whose state follows from the events that go in through `add`. */
import { Store } from './store'

type EventClass<E> = abstract new (...args: never[]) => E
export type Emit<S> = (state: S) => void
type Handler<E, S> = (event: E, emit: Emit<S>) => void | Promise<void>

export abstract class Bloc<Event extends object, State> extends Store<State> {
  readonly #handlers: { type: EventClass<Event>; handle: Handler<Event, State> }[] = []

  /** Handles an event; completes when its handler has. A machine that has closed ignores events. */
  async add(event: Event): Promise<void> {
    if (this.isClosed) return
    const entry = this.#handlers.find(handler => event instanceof handler.type)
    if (!entry) throw new Error(`${this.constructor.name} has no handler for ${event.constructor.name}`)
    await entry.handle(event, state => this.emit(state))
  }

  protected on<E extends Event>(type: EventClass<E>, handle: Handler<E, State>): void {
    this.#handlers.push({ type, handle: handle as Handler<Event, State> })
  }
}
