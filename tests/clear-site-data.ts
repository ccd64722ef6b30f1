import type { Page } from 'playwright-core'

/** Deletes all that the browser keeps for the page's site, as its settings can while the page is open. */
export async function clearSiteData(page: Page): Promise<void> {
  // The user goes to the settings meanwhile, and the application writes what it has to write.
  await page.waitForTimeout(1500)
  const session = await page.context().newCDPSession(page)
  const { origin } = new URL(page.url())
  await session.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' })
  // It answers before the last file has gone. No user is back from the settings that soon.
  await page.waitForTimeout(1500)
}
