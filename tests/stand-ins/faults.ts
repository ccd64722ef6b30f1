/** What can go wrong between a stand-in server and its client, for a test to switch on. */

/**
 * `refuse` cuts the connection before the request is handled, `lose` after it: the server has done it, the client
 * never learns. `twice` does it a second time, as a proxy may that sends a request again. `status` answers without
 * handling, `nonsense` with a text that is not JSON, `hang` never answers, `delay` answers late.
 */
export interface Fault {
  readonly kind: 'refuse' | 'lose' | 'twice' | 'status' | 'nonsense' | 'hang' | 'delay'
  readonly status?: number
  /** What comes with that status; an error when left out. */
  readonly body?: unknown
  /**
   * For answers in pieces: so many arrive before it happens. `status` then ends the stream with an error, `hang` falls
   * silent, `lose` cuts the line while the server works to its end, `nonsense` slips in one piece that nobody can read.
   */
  readonly pieces?: number
  /** The wait before a plain answer, or before each piece of a stream. Any kind may have one. */
  readonly milliseconds?: number
  /** Only requests of this method; "SOCKET" for a WebSocket. */
  readonly method?: string
  /** Only requests whose path contains this text. */
  readonly path?: string
  /** How many matching requests it meets; 1 when left out. */
  readonly times?: number
  /** How many matching requests pass before it begins. */
  readonly after?: number
}

export class Faults {
  #entries: { fault: Fault; passed: number; met: number }[] = []

  add(fault: Fault): void {
    this.#entries.push({ fault, passed: 0, met: 0 })
  }

  clear(): void {
    this.#entries = []
  }

  /** The one fault that a request meets: of several that fit, the first that is not used up. */
  next(method: string, path: string): Fault | undefined {
    for (const entry of this.#entries) {
      const { fault } = entry
      if (fault.method && fault.method !== method) continue
      if (fault.path && !path.includes(fault.path)) continue
      if (entry.met >= (fault.times ?? 1)) continue
      if (entry.passed < (fault.after ?? 0)) {
        entry.passed++
        continue
      }
      entry.met++
      return fault
    }
    return undefined
  }
}
