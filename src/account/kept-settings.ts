/**
 * What the settings keep for users who have signed out, each under the user's number in "system.db": they find it again
 * at their next sign-in, nobody else does, and it goes with the account.
 */
import { decodeJson, encodeJson, type JsonRecord, logger, provided, recordEntry } from '../base'
import { SettingRepository } from '../local'

const KEYS = ['open-orders', 'home-models'] as const
type Key = (typeof KEYS)[number]

export function keptFor(userId: number, key: Key): unknown {
  return all(key)[userId]
}

/** Keeps nothing when the value is undefined. */
export async function keepFor(userId: number, key: Key, value: unknown): Promise<void> {
  const { [userId]: _before, ...others } = all(key)
  const next = value === undefined ? others : { ...others, [userId]: value }
  const isEmpty = Object.keys(next).length === 0
  await provided(SettingRepository).set(key, isEmpty ? '' : encodeJson(next))
}

export async function forgetKept(userId: number): Promise<void> {
  for (const key of KEYS) if (keptFor(userId, key) !== undefined) await keepFor(userId, key, undefined)
}

function all(key: Key): JsonRecord {
  const stored = provided(SettingRepository).get(key)
  if (!stored) return {}
  try {
    return recordEntry(decodeJson(stored), key)
  } catch (error) {
    logger.warn(`The setting "${key}" cannot be read`, error)
    return {}
  }
}
