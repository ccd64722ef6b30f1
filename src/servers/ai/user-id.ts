/** Who is signed in at the AI server, as the token says. */
import { decodeJson, RecordReader } from '../../base'
import { aiServer, decodeBase64Text } from '../server-client'

/** The user's id, nothing when signed out. Fails for a token that only looks like one. */
export function localAiUserID(): number | undefined {
  const parts = aiServer.apiToken.split('.')
  if (parts.length !== 3) return undefined
  return new RecordReader(decodeJson(decodeBase64Text(parts[1])), 'api-token').integer('id', undefined)
}
