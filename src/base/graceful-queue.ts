/** Sets a fast producer and the screen apart: what comes in bursts is handed on in batches at a steady pace. */
export class QueueFinishedException extends Error {
  override readonly name = 'QueueFinishedException'
  constructor() {
    super('Queue is finished')
  }
}

const PERIOD_MILLISECONDS = 10

export class GracefulQueue<T> {
  #items: T[] = []
  #finished = false
  #timer: ReturnType<typeof setInterval> | undefined

  add(item: T): void {
    if (this.#finished) throw new QueueFinishedException()
    this.#items.push(item)
  }

  /** Takes no more items; those already queued are still delivered. */
  finish(): void {
    this.#finished = true
  }

  /** Hands half of what waits to the consumer at each tick. Completes when all has been handed over after `finish`. */
  listen(consume: (items: T[]) => void): Promise<void> {
    return new Promise((resolve, reject) => {
      this.#timer = setInterval(() => {
        try {
          if (this.#items.length > 0) consume(this.#items.splice(0, Math.ceil(this.#items.length / 2)))
          else if (this.#finished) {
            this.dispose()
            resolve()
          }
        } catch (error) {
          this.dispose()
          reject(error)
        }
      }, PERIOD_MILLISECONDS)
    })
  }

  /** Stops the deliveries for good; what `listen` gave never completes. */
  dispose(): void {
    clearInterval(this.#timer)
  }
}
