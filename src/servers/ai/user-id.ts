/** Who is signed in at the AI server, as the token says. */
import { decodeJson, provided, RecordReader } from '../../base'
import { SettingRepository } from '../../local'
import { aiServer, decodeBase64Text } from '../server-client'

/** The user's id, nothing when signed out. Fails for a token that only looks like one. */
export function localAiUserID(): number | undefined {
  const parts = aiServer.apiToken.split('.')
  if (parts.length !== 3) return undefined
  return new RecordReader(decodeJson(decodeBase64Text(parts[1])), 'api-token').integer('id', undefined)
}

/** The setting with the AI servers that this device has known, in the order of their first use. */
const SERVERS = 'chat-servers'
const IDS_PER_SERVER = 2 ** 40

/**
 * The number under which "system.db" keeps what belongs to a user; null for whoever is not signed in. Each server
 * numbers its users anew, so those of a second one begin higher up.
 */
export function storedUserId(id: number | undefined = localAiUserID()): number | null {
  if (id === undefined) return null
  const settings = provided(SettingRepository)
  const servers = settings.stringDefault(SERVERS, '').split(' ').filter(Boolean)
  const { host } = new URL(aiServer.url)
  if (!servers.includes(host)) void settings.set(SERVERS, [...servers, host].join(' '))
  const index = servers.includes(host) ? servers.indexOf(host) : servers.length
  return index * IDS_PER_SERVER + id
}
