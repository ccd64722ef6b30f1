/** What the first screen costs: the JavaScript it loads, and the time until tabs and calendar stand on a phone. */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { signIn } from '../tests/sign-in'
import { storeNotes } from './support/notes'
import { newPhone, onPhone, PHONE, slowDown } from './support/phone'

const NOTES = 50_000
/** A mobile network at its edge: 1.6 Mbit a second, and 150 ms to the server and back. */
const SLOW_LINE = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 90_000 }

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address, outDir }) => {
    const browser = page.context().browser()!
    const scripts = new Map<string, number>()
    page.context().on('request', request => {
      const { pathname } = new URL(request.url())
      if (pathname.endsWith('.js'))
        scripts.set(pathname, gzipSync(readFileSync(join(outDir, pathname))).length)
    })
    await page.goto(address)
    await page.getByRole('tab').first().waitFor()
    const isStorage = (path: string) => /storage-worker|opfs|sqlite/.test(path)
    const total = (wanted: (path: string) => boolean) =>
      [...scripts].reduce((sum, [path, size]) => (wanted(path) ? sum + size : sum), 0)
    report('JavaScript of the first screen, compressed', `${kilobytes(total(path => !isStorage(path)))} KB`)
    report('JavaScript of the storage worker, compressed', `${kilobytes(total(isStorage))} KB`)

    console.log(`  On a processor ${PHONE} times slower, until the tabs and until the calendar stand:`)
    const first: Start[] = []
    for (let turn = 0; turn < 3; turn++) {
      const visitor = await newPhone(browser)
      const session = await visitor.context().newCDPSession(visitor)
      await session.send('Network.emulateNetworkConditions', SLOW_LINE)
      first.push(await start(visitor, () => visitor.goto(address)))
      await visitor.context().close()
    }
    report('first visit on a slow line', middle(first))
    const later = async () => {
      const starts: Start[] = []
      for (let turn = 0; turn < 5; turn++) {
        starts.push(await start(page, () => page.reload()))
        // What comes after the first screen is not to meet the next start.
        await page.waitForTimeout(3000)
      }
      return middle(starts)
    }
    report('later starts without notes', await later())
    await signIn(page, 'signed in')
    await storeNotes(page, NOTES)
    await page.goto(address)
    report(`later starts with ${NOTES} notes`, await later())
    await start(page, () => page.reload())
    report('  a tap on the notes tab at once, until they stand there', `${await timeToNotes(page)} ms`)
  })
}

interface Start {
  readonly tabs: number
  readonly calendar: number
}

/** Opens the page, which tells in which frame each stood there first. */
async function start(page: Page, open: () => Promise<unknown>): Promise<Start> {
  await slowDown(page, PHONE)
  await page.addInitScript(() => {
    const seen = { tabs: 0, calendar: 0 }
    const look = () => {
      if (document.querySelector('[role=tab]')) seen.tabs ||= performance.now()
      if (document.body?.textContent.includes('彭祖百忌')) seen.calendar ||= performance.now()
      if (seen.tabs && seen.calendar) window.start_ = seen
      else requestAnimationFrame(look)
    }
    look()
  })
  await open()
  const seen = await page.waitForFunction(() => window.start_)
  return (await seen.jsonValue()) as Start
}

function middle(starts: readonly Start[]): string {
  const of = (part: keyof Start) =>
    Math.round(starts.map(seen => seen[part]).sort((a, b) => a - b)[Math.floor(starts.length / 2)]!)
  return `${of('tabs')} ms, ${of('calendar')} ms`
}

const timeToNotes = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const begin = performance.now()
    const tab = [...document.querySelectorAll<HTMLElement>('[role=tab]')].find(
      ({ textContent }) => textContent === '记录',
    )
    tab!.click()
    while (!document.querySelector('[data-row]')) await new Promise(requestAnimationFrame)
    return Math.round(performance.now() - begin)
  })

const kilobytes = (bytes: number) => Math.round(bytes / 1000)

declare global {
  interface Window {
    start_?: Start
  }
}
