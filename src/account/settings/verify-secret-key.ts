/** Asks an OpenAI-compatible service whether it accepts a key, by having it list its models. */
import { SECOND } from '../../base'
import { decodeBody, errorOf, exchange, ownAddress } from '../../servers'

export interface OwnService {
  readonly address: string
  readonly key: string
  /** May be empty. */
  readonly organization: string
}

/** Five seconds to connect and three for the answer to begin. */
const PATIENCE = 8 * SECOND
const LONGEST_REASON = 200

/** Fails with a text for the user, in which the key does not stand. */
export async function verifySecretKey({ address, key, organization }: OwnService): Promise<void> {
  const headers = {
    Authorization: `Bearer ${key}`,
    ...(organization === '' ? {} : { 'OpenAI-Organization': organization }),
  }
  // Blotted out first, so that the cut leaves no half of it; a header loses the spaces that were pasted around it.
  const refusal = (part: string, reason: string) => {
    const words = reason.replaceAll(key.trim() || key, '***').slice(0, LONGEST_REASON)
    return new Error(`Verification failed, please check the ${part}: ${words}`)
  }
  const request = { method: 'GET', url: `${ownAddress(address, address)}/v1/models`, headers }
  const answer = await exchange({ ...request, receiveTimeout: PATIENCE }).catch(error => {
    throw refusal('network or API Key', error.message)
  })
  if (answer.status === 200) return
  const reason = errorOf(decodeBody(answer)) ?? (answer.text || `HTTP ${answer.status}`)
  throw refusal(answer.status >= 400 ? 'network or API Key' : 'API Key', reason)
}
