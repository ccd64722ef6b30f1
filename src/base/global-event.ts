/** The in-process event bus, through which parts of the application talk without knowing each other. */
import { logger } from '../platform'

type Listener = (data?: unknown) => void

const listeners = new Map<string, Listener[]>()

export const GlobalEvent = {
  /** Calls the listener at each event of that name, until the returned function is called. */
  on(name: string, listener: Listener): () => void {
    // Each subscription stands for itself, even when the same listener subscribes twice.
    const entry: Listener = data => listener(data)
    listeners.set(name, [...(listeners.get(name) ?? []), entry])
    return () => {
      listeners.set(
        name,
        (listeners.get(name) ?? []).filter(other => other !== entry),
      )
    }
  },

  /** Calls the listeners in the order in which they subscribed; whoever comes or goes meanwhile changes nothing. */
  emit(name: string, data?: unknown): void {
    callAll(listeners.get(name) ?? [], data)
  },
}

/** Calls each listener. One that fails holds up neither the others nor the caller. */
export function callAll<T extends unknown[]>(listeners: Iterable<(...data: T) => void>, ...data: T): void {
  for (const listener of [...listeners]) {
    try {
      listener(...data)
    } catch (error) {
      logger.error('A listener failed', error)
    }
  }
}
