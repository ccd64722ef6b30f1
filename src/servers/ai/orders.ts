/** Orders to a service that answers them itself: pictures, and the words of recordings. Each costs credits. */
import { MINUTE, RecordReader } from '../../base'
import { RequestError } from '../errors'
import { decodeBody, errorOf, exchange, type HttpRequest, TransportError } from '../http/transport'

/** Drawing and listening take minutes. */
const PATIENCE = { receiveTimeout: 10 * MINUTE, longest: 10 * MINUTE }

/** Sent once, and answered with the service's record. */
export async function sendOrder(request: Omit<HttpRequest, 'method' | 'isOrder'>): Promise<RecordReader> {
  try {
    const response = await exchange({ ...request, method: 'POST', isOrder: true, ...PATIENCE })
    if (response.status >= 300) throw new TransportError('badStatus', { response })
    return new RecordReader(decodeBody(response), 'Answer')
  } catch (error) {
    throw requestErrorOf(error)
  }
}

/** An error status in the server's words. */
export function requestErrorOf(error: unknown): Error {
  if (!(error instanceof TransportError)) return error instanceof Error ? error : new Error(String(error))
  const { response, message } = error
  if (!response) return new RequestError(message, { cause: error })
  const said = errorOf(decodeBody(response)) ?? (response.statusText || message)
  return new RequestError(said, { status: response.status, cause: error })
}
