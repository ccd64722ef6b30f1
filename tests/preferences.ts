/** The preferences file of a phone: what a test sets in it, and what the application has written. */
import type { Page } from 'playwright-core'

/** Sets preferences as if the user had chosen them; the application starts anew. */
export async function setPreferences(page: Page, values: Readonly<Record<string, unknown>>): Promise<void> {
  const application = page.url()
  // A running application could write its own preferences over these.
  await page.goto(new URL('/icon.svg', application).href)
  await page.evaluate(async added => {
    const root = await navigator.storage.getDirectory()
    const folder = await root.getDirectoryHandle('support', { create: true })
    const file = await folder.getFileHandle('preferences.json', { create: true })
    const text = await (await file.getFile()).text()
    const stream = await file.createWritable()
    await stream.write(JSON.stringify({ ...JSON.parse(text || '{}'), ...added }))
    await stream.close()
  }, values)
  await page.goto(application)
}

/** What the application has written so far, which is behind what it shows. */
export function storedPreference(page: Page, key: string): Promise<unknown> {
  return page.evaluate(async name => {
    const root = await navigator.storage.getDirectory()
    const folder = await root.getDirectoryHandle('support')
    const file = await (await folder.getFileHandle('preferences.json')).getFile()
    return JSON.parse(await file.text())[name]
  }, key)
}
