/** Runs asynchronous actions one after another, in the order in which they were asked for. */
export class Lock {
  #last: Promise<unknown> = Promise.resolve()

  run<T>(action: () => T | Promise<T>): Promise<T> {
    const result = this.#last.then(action)
    this.#last = result.catch(() => undefined)
    return result
  }
}
