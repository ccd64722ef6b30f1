/** A Chinese keyboard, which composes a word from its sounds before it enters it. */
import type { CDPSession, Page } from 'playwright-core'

/** Goes through the stages of a word that is being composed; `Input.insertText` of the session then enters it. */
export async function compose(page: Page, ...stages: string[]): Promise<CDPSession> {
  const keyboard = await page.context().newCDPSession(page)
  for (const text of stages) {
    const place = { selectionStart: text.length, selectionEnd: text.length }
    await keyboard.send('Input.imeSetComposition', { text, ...place })
  }
  return keyboard
}
