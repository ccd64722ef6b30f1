/** What is kept for a while serves when a page opens; asked for again, it comes from the server. */
import { useRef } from 'react'
import { type Loaded, useLoaded } from '../ui'

export function usePastCache<T>(load: (options: { readonly cache: boolean }) => Promise<T>): Loaded<T> {
  const isOpening = useRef(true)
  return useLoaded(() => {
    const cache = isOpening.current
    isOpening.current = false
    return load({ cache })
  })
}
