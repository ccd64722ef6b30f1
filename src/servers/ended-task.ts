/** Waits for the server to draw. What it draws has been paid for, so a lost connection does not end the wait. */
import { device } from '../platform'
import { asyncTaskStatus } from './ai/island'
import { NOT_TAKEN_UP } from './http/http-client'
import { TransportError } from './http/transport'
import type { AsyncTaskResp } from './records/island'

export interface Patience {
  /** Before the first read, and from one answer to the next read. */
  readonly firstWait: number
  readonly pause: number
  /** One that gets no answer counts, too. */
  readonly mostReads: number
}

/** The task when it has ended; nothing when it still runs after the last read, or when the signal has come. */
export async function endedTask(
  id: string,
  { firstWait, pause, mostReads }: Patience,
  signal: AbortSignal,
): Promise<AsyncTaskResp | undefined> {
  for (let read = 1; read <= mostReads; read++) {
    await rest(read === 1 ? firstWait : pause, signal)
    if (signal.aborted) return undefined
    const task = await readTask(id)
    if (task?.status === 'success' || task?.status === 'failed') return task
  }
  return undefined
}

/** Nothing when the server could not be reached; fails when it refuses. */
async function readTask(id: string): Promise<AsyncTaskResp | undefined> {
  try {
    return await asyncTaskStatus(id)
  } catch (error) {
    const cause = error instanceof Error ? error.cause : undefined
    if (!(cause instanceof TransportError)) throw error
    const status = cause.response?.status ?? 500
    if (status < 500 && !NOT_TAKEN_UP.has(status)) throw error
    return undefined
  }
}

/** Ends early when nobody waits any more, and when the phone wakes or finds its network again. */
function rest(duration: number, signal: AbortSignal): Promise<void> {
  return new Promise(resolve => {
    const page = typeof document === 'undefined' ? undefined : document
    const end = () => {
      clearTimeout(timer)
      signal.removeEventListener('abort', end)
      page?.removeEventListener('visibilitychange', wake)
      stopListening()
      resolve()
    }
    const wake = () => page?.visibilityState === 'visible' && end()
    const timer = setTimeout(end, duration)
    const stopListening = device().connectivity.subscribe(online => online && end())
    page?.addEventListener('visibilitychange', wake)
    signal.addEventListener('abort', end)
    if (signal.aborted) end()
  })
}
