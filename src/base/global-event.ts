/** The in-process event bus, through which parts of the application talk without knowing each other. */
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
    for (const listener of listeners.get(name) ?? []) listener(data)
  },
}
