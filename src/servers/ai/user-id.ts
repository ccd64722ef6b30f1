/** Who is signed in at the AI server, as the token says. */
import { decodeJson, logger, provided, RecordReader } from '../../base'
import { SettingRepository } from '../../local'
import { aiServer, decodeBase64Text, hostOf } from '../server-client'

/** The user's id; nothing when signed out, and for a token that does not tell it. */
export function localAiUserID(): number | undefined {
  const parts = aiServer.apiToken.split('.')
  if (parts.length !== 3) return undefined
  try {
    return new RecordReader(decodeJson(decodeBase64Text(parts[1])), 'api-token').integer('id', undefined)
  } catch (error) {
    logger.warn('The token does not say whose it is', error)
    return undefined
  }
}

const IDS_PER_SERVER = 2 ** 40

/**
 * The number under which "system.db" keeps what belongs to a user; null for whoever is not signed in. Each server
 * numbers its users anew, so those of a second one begin higher up.
 */
export function storedUserId(id: number | undefined = localAiUserID()): number | null {
  if (id === undefined) return null
  const settings = provided(SettingRepository)
  const servers = settings.stringDefault('chat-servers', '').split(' ').filter(Boolean)
  // Earlier versions took any text for an address.
  const host = hostOf(aiServer.url) ?? 'nowhere'
  if (!servers.includes(host)) void settings.set('chat-servers', [...servers, host].join(' '))
  const index = servers.includes(host) ? servers.indexOf(host) : servers.length
  return index * IDS_PER_SERVER + id
}
