/** Objects that change in place, and the hook through which components see it. */
import { useSyncExternalStore } from 'react'

export abstract class Changing {
  #version = 0
  readonly #listeners = new Set<() => void>()

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  /** Rises with every change. */
  readonly version = (): number => this.#version

  protected changed(): void {
    this.#version += 1
    for (const listener of [...this.#listeners]) listener()
  }
}

/** Gives the object back, and draws the calling component anew whenever it has changed. */
export function useChanging<T extends Changing>(source: T): T {
  useSyncExternalStore(source.subscribe, source.version)
  return source
}
