/**
 * What the settings keep for users who have signed out, each under the user's number in "system.db": they find it again
 * at their next sign-in, nobody else does, and it goes with the account.
 */
import { decodeJson, encodeJson, type JsonRecord, logger, provided, recordEntry } from '../base'
import { SettingRepository } from './settings'
import { SETTINGS, type SettingOf } from './stored-keys'

type Key = SettingOf<'by user'>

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
  for (const [key, { of }] of Object.entries(SETTINGS))
    if (of === 'each user' && keptFor(userId, key as Key) !== undefined)
      await keepFor(userId, key as Key, undefined)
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
