/** Waits for the server to draw. What it draws has been paid for, so a lost connection does not end the wait. */
import { asyncTaskStatus } from './ai/island'
import { ifReached, rest } from './lost-connection'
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
    const task = await ifReached(asyncTaskStatus(id))
    if (task?.status === 'success' || task?.status === 'failed') return task
  }
  return undefined
}
