/** Answers kept in memory; when they grow too many, the least recently used go first. */
import type { HttpResponse } from './transport'

export interface StoredResponse {
  readonly response: HttpResponse
  /** When the server last said that this is its answer, in milliseconds since 1970. */
  readonly storedAt: number
}

const MOST_IN_ALL = 7_340_032
const MOST_FOR_ONE = 512_000

export class ResponseStore {
  readonly #entries = new Map<string, StoredResponse & { size: number }>()
  #size = 0

  get(key: string): StoredResponse | undefined {
    const entry = this.#entries.get(key)
    if (!entry) return undefined
    this.#entries.delete(key)
    this.#entries.set(key, entry)
    return entry
  }

  /** An answer that is too large is not kept, and what stood under its key goes. */
  set(key: string, stored: StoredResponse): void {
    this.delete(key)
    const size = sizeOf(stored.response)
    if (size > MOST_FOR_ONE) return
    this.#entries.set(key, { ...stored, size })
    this.#size += size
    for (const oldest of this.#entries.keys()) {
      if (this.#size <= MOST_IN_ALL) break
      this.delete(oldest)
    }
  }

  delete(key: string): void {
    this.#size -= this.#entries.get(key)?.size ?? 0
    this.#entries.delete(key)
  }

  clear(): void {
    this.#entries.clear()
    this.#size = 0
  }
}

function sizeOf({ text, headers }: HttpResponse): number {
  let size = new TextEncoder().encode(text).length
  for (const [name, value] of headers) size += name.length + value.length
  return size
}
