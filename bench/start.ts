/** What the first screen costs: the JavaScript it loads, compressed, and the time until it can be used. */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { onPhone } from './support/phone'

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address, outDir }) => {
    const scripts = new Map<string, number>()
    page.context().on('request', request => {
      const { pathname } = new URL(request.url())
      if (pathname.endsWith('.js'))
        scripts.set(pathname, gzipSync(readFileSync(join(outDir, pathname))).length)
    })
    const first = await timeToUse(page, () => page.goto(address))
    const isStorage = (path: string) => /storage-worker|opfs|sqlite/.test(path)
    const total = (wanted: (path: string) => boolean) =>
      [...scripts].reduce((sum, [path, size]) => (wanted(path) ? sum + size : sum), 0)
    report('JavaScript of the first screen, compressed', `${kilobytes(total(path => !isStorage(path)))} KB`)
    report('JavaScript of the storage worker, compressed', `${kilobytes(total(isStorage))} KB`)
    report('first start until the tabs can be used', `${first} ms`)
    const times: number[] = []
    for (let turn = 0; turn < 5; turn++) times.push(await timeToUse(page, () => page.reload()))
    report('later starts, the middle one of five', `${times.sort((a, b) => a - b)[2]} ms`)
  })
}

async function timeToUse(page: Page, open: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await open()
  // Looks at every frame; a locator would look again after half a second only.
  await page.waitForFunction(() => document.querySelector('[role=tab]'))
  return Math.round(performance.now() - start)
}

const kilobytes = (bytes: number) => Math.round(bytes / 1000)
