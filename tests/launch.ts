/** Opens the application at a path, for tests and measurements alike. */
import type { Page } from 'playwright-core'

/** Begins as the phone does that starts the application for a path. */
export async function launch(page: Page, path: string): Promise<void> {
  const [application] = page.url().split('#')
  // What the last tap has changed is written behind it; no user leaves within the same moment.
  await page.waitForTimeout(500)
  // An application that is still starting would take the path for its own, and leave none to the next start.
  await page.goto('about:blank')
  await page.goto(`${application}#${path}`)
}
