/** A map of the ten entries that were used last; it closes those that it drops. */
export interface Closable {
  close(): void
}

const CAPACITY = 10

export class LRUCache<Key, Value extends Closable> {
  readonly #entries = new Map<Key, Value>()
  readonly #mayDrop: (value: Value) => boolean

  /** What may not be dropped yet stays, beyond the ten if need be. */
  constructor(mayDrop: (value: Value) => boolean = () => true) {
    this.#mayDrop = mayDrop
  }

  get length(): number {
    return this.#entries.size
  }

  containsKey(key: Key): boolean {
    return this.#entries.has(key)
  }

  get(key: Key): Value | undefined {
    const value = this.#entries.get(key)
    if (value !== undefined) this.#putLast(key, value)
    return value
  }

  /** Lets one go, without closing it. */
  remove(key: Key): Value | undefined {
    const value = this.#entries.get(key)
    this.#entries.delete(key)
    return value
  }

  /** Lets all go, without closing them. */
  clear(): Value[] {
    const values = [...this.#entries.values()]
    this.#entries.clear()
    return values
  }

  /** A value that is replaced stays open. */
  put(key: Key, value: Value): void {
    if (!this.containsKey(key)) {
      for (const [oldestKey, oldest] of [...this.#entries]) {
        if (this.length < CAPACITY) break
        if (!this.#mayDrop(oldest)) continue
        this.#entries.delete(oldestKey)
        oldest.close()
      }
    }
    this.#putLast(key, value)
  }

  #putLast(key: Key, value: Value): void {
    this.#entries.delete(key)
    this.#entries.set(key, value)
  }
}
