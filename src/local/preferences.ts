/** The device's preferences, by the names and types of `PREFERENCES` alone. */
import { device, type Preferences } from '../platform'
import type { PreferenceKey, PreferenceOf } from './stored-keys'

export interface KnownPreferences extends Pick<Preferences, 'flush'> {
  getString(key: PreferenceOf<'text'>): string | undefined
  getInt(key: PreferenceOf<'integer'>): number | undefined
  getBool(key: PreferenceOf<'boolean'>): boolean | undefined
  getStringList(key: PreferenceOf<'texts'>): string[] | undefined
  set(key: PreferenceOf<'text'>, value: string): void
  set(key: PreferenceOf<'integer'>, value: number): void
  set(key: PreferenceOf<'boolean'>, value: boolean): void
  set(key: PreferenceOf<'texts'>, value: readonly string[]): void
  remove(key: PreferenceKey): void
}

export const preferences = (): KnownPreferences => device().preferences
