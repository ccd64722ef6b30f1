/** What the user enters in a form, beside what comes from the server while they do. */
import { useRef, useState } from 'react'

export interface Fields<F extends object> {
  readonly values: F
  /** The user's own input. */
  readonly set: (change: Partial<F>) => void
  /** What was proposed. A field that the user has touched keeps its value. */
  readonly propose: (change: Partial<F>) => void
}

export function useFields<F extends object>(initial: F): Fields<F> {
  const [values, setValues] = useState(initial)
  const touched = useRef(new Set<string>())
  const put = (change: Partial<F>) => setValues(before => ({ ...before, ...change }))
  return {
    values,
    set(change) {
      for (const name of Object.keys(change)) touched.current.add(name)
      put(change)
    },
    propose(change) {
      const untouched = Object.entries(change).filter(([name]) => !touched.current.has(name))
      put(Object.fromEntries(untouched) as Partial<F>)
    },
  }
}
