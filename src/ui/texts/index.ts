/**
 * The texts of the AI half, looked up by key. The Chinese table comes with the screens that use it, not with the
 * first screen; the English one is loaded when it is chosen.
 */
import { chooseErrorTexts } from './errors'
import { ZH } from './zh'

export { errorText, isMissingCode } from './errors'

export type TextKey = keyof typeof ZH

export type TextLanguage = 'zh' | 'zh-CHS' | 'en'

let present: Readonly<Record<TextKey, string>> = ZH

export const text = (key: TextKey): string => present[key]

/** The text for a word that a server sent: a key of the tables, or else the word itself. */
export const serverText = (word: string): string =>
  Object.hasOwn(present, word) ? present[word as TextKey] : word

/** Takes the texts of another language from here on. It waits for a setting that lets the user choose one. */
export async function chooseTextLanguage(language: TextLanguage): Promise<void> {
  present = language === 'en' ? (await import('./en')).EN : ZH
  chooseErrorTexts(present)
}
