/**
 * The texts of the AI half, looked up by key. The Chinese table comes with the screens that use it, not with the
 * first screen; the English one is loaded when it is chosen.
 */
import { ZH } from './zh'

export type TextKey = keyof typeof ZH

export type TextLanguage = 'zh' | 'zh-CHS' | 'en'

let present: Readonly<Record<string, string>> = ZH

/** The text of a key, which may come from a server; a key that no table has is named as such. */
export function text(key: TextKey): string
export function text(key: string): string
export function text(key: string): string {
  return Object.hasOwn(present, key) ? present[key]! : `${key} not found`
}

/** Takes the texts of another language from here on. */
export async function chooseTextLanguage(language: TextLanguage): Promise<void> {
  present = language === 'en' ? (await import('./en')).EN : ZH
}
