/** What is paid for must not be ordered twice: tells whether a failed order may have been carried out all the same. */
import { RequestError } from './errors'
import { NOT_TAKEN_UP } from './http/http-client'
import { TransportError } from './http/transport'

/** Statuses below 500 refuse a request, but for these: the other side lost patience while the server worked. */
const LOST_PATIENCE = new Set([460, 499])

/** If so, ask the server what has become of the order before placing it again. */
export function mayHaveBeenCarriedOut(error: unknown): boolean {
  let status: number | undefined
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    if (cause instanceof TransportError) {
      if (!cause.response) return cause.failure !== 'refused' && cause.failure !== 'badAddress'
      status = cause.response.status
      break
    }
    if (cause instanceof RequestError) status ??= cause.status
  }
  if (status === undefined) return true
  return (status >= 500 && !NOT_TAKEN_UP.has(status)) || status < 400 || LOST_PATIENCE.has(status)
}

const REFUSALS: ReadonlySet<number | undefined> = new Set([400, 404, 409, 410, 422])

/**
 * What the server tells of an order; nothing when it knows none, or does not believe the receipt. "Too many requests", for
 * example, is no answer, and fails.
 */
export async function ifKnown<T>(request: Promise<T>): Promise<T | undefined> {
  try {
    return await request
  } catch (error) {
    if (error instanceof RequestError && REFUSALS.has(error.status)) return undefined
    throw error
  }
}
