/** Sets preferences as if the user had chosen them; the application starts anew. */
import type { Page } from 'playwright-core'

export async function setPreferences(page: Page, values: Readonly<Record<string, unknown>>): Promise<void> {
  await page.evaluate(async added => {
    const root = await navigator.storage.getDirectory()
    const folder = await root.getDirectoryHandle('support', { create: true })
    const file = await folder.getFileHandle('preferences.json', { create: true })
    const text = await (await file.getFile()).text()
    const stream = await file.createWritable()
    await stream.write(JSON.stringify({ ...JSON.parse(text || '{}'), ...added }))
    await stream.close()
  }, values)
  await page.reload()
}
