/** What has been paid for is waited for, also while the server cannot be reached. */
import { device } from '../platform'
import { NOT_TAKEN_UP } from './http/http-client'
import { TransportError } from './http/transport'

/** Nothing when the server could not be reached; fails when it refuses. */
export async function ifReached<T>(request: Promise<T>): Promise<T | undefined> {
  try {
    return await request
  } catch (error) {
    const cause = error instanceof Error ? error.cause : undefined
    if (!(cause instanceof TransportError)) throw error
    const status = cause.response?.status ?? 500
    if (status < 500 && !NOT_TAKEN_UP.has(status)) throw error
    return undefined
  }
}

/** Ends early when nobody waits any more, and when the phone wakes or finds its network again. */
export function rest(duration: number, signal?: AbortSignal): Promise<void> {
  return new Promise(resolve => {
    const page = typeof document === 'undefined' ? undefined : document
    const end = () => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', end)
      page?.removeEventListener('visibilitychange', wake)
      stopListening()
      resolve()
    }
    const wake = () => page?.visibilityState === 'visible' && end()
    const timer = setTimeout(end, duration)
    const stopListening = device().connectivity.subscribe(online => online && end())
    page?.addEventListener('visibilitychange', wake)
    signal?.addEventListener('abort', end)
    if (signal?.aborted) end()
  })
}
