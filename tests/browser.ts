/** Phones for the browser tests: the built application in headless Chromium, each with a storage of its own. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import { afterAll, inject, TestRunner } from 'vitest'
import { exposeStorage } from './sign-in'

export { launch } from './launch'

export interface PhoneOptions {
  /** Addresses of the servers, and whatever else the configuration names. */
  readonly configuration?: Readonly<Record<string, string>>
  readonly width?: number
  readonly height?: number
  /** The storage of an earlier phone: the application then starts as after a restart. */
  readonly profile?: string
  readonly permissions?: readonly string[]
  /**
   * A server of the test's own, with its own configuration. From there the application is kept on the phone, as it is for
   * users; elsewhere its service worker would hide requests from the tests.
   */
  readonly address?: string
  /**
   * The phones of a test file are private windows of one browser, which start in half the time. A browser of its own
   * keeps its files in the folder `profile`, where a test can read them, and even `kill` leaves nothing of it running.
   */
  readonly hasOwnBrowser?: boolean
  /** Further switches for a browser of its own, such as the one for a microphone that hears a made-up sound. */
  readonly switches?: readonly string[]
}

export interface Phone {
  readonly page: Page
  readonly context: BrowserContext
  readonly profile: string
  /** Errors that reached the window or the console. */
  readonly errors: string[]
  /** Ends the application and keeps the storage, so that `startPhone({ profile })` can go on with it. */
  close(): Promise<void>
  /** Ends the application's processes at once, as a phone does that runs out of memory. */
  kill(): Promise<void>
  /** Ends the application and throws the storage away. */
  discard(): Promise<void>
}

/** Addresses where nothing answers, so that a test without servers never waits for the network. */
const NO_SERVERS = { notesServerAddress: 'http://127.0.0.1:9', aiServerAddress: 'http://127.0.0.1:9' }

const SWITCHES = [
  '--disable-gpu',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
]
const executablePath = process.env.TAMSO_CHROMIUM

let browser: Promise<Browser> | undefined
/** The private windows whose storage is still needed, by the name of their profile. */
const windows = new Map<string, BrowserContext>()
afterAll(async () => (await browser)?.close())

export async function startPhone(options: PhoneOptions = {}): Promise<Phone> {
  const [profile, context] = await openProfile(options)
  const application = inject('application')
  // Answers that a test intercepts would cost each page the browser's cache, and a quarter more time.
  const configuration = encodeURIComponent(JSON.stringify({ ...NO_SERVERS, ...options.configuration }))
  await context.addCookies([{ name: 'configuration', value: configuration, url: application }])
  const page = context.pages()[0] ?? (await context.newPage())
  const errors: string[] = []
  page.on('pageerror', error => errors.push(String(error)))
  page.on('console', message => {
    if (message.type() === 'error' && !/Failed to load resource/.test(message.text()))
      errors.push(message.text())
  })
  await exposeStorage(page)
  await page.goto(options.address ?? application)
  const isPrivate = windows.has(profile)
  const close = async () => {
    if (isPrivate) await Promise.all(context.pages().map(open => open.close()))
    else await context.close()
  }
  return {
    page,
    context,
    profile,
    errors,
    close,
    async kill() {
      const session = await context.newCDPSession(page)
      const isGone = isPrivate ? page.waitForEvent('crash') : context.waitForEvent('close')
      // Nobody is left to answer.
      session.send(isPrivate ? 'Page.crash' : ('Browser.crash' as never)).catch(() => undefined)
      await isGone
      await close().catch(() => undefined)
    },
    async discard() {
      if (TestRunner.getCurrentTest()?.result?.state === 'fail') await tellWhatIsShown(page, errors)
      await context.close()
      windows.delete(profile)
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

async function openProfile(options: PhoneOptions): Promise<[profile: string, context: BrowserContext]> {
  const earlier = options.profile && windows.get(options.profile)
  if (options.profile && earlier) {
    // Requests that the test had held back go their way again, as in a browser that was started anew.
    await earlier.unrouteAll()
    return [options.profile, earlier]
  }
  const device = {
    viewport: { width: options.width ?? 390, height: options.height ?? 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    serviceWorkers: options.address ? 'allow' : 'block',
    permissions: options.permissions ? [...options.permissions] : undefined,
  } as const
  if (options.profile || options.hasOwnBrowser || options.switches) {
    const profile = options.profile ?? mkdtempSync(join(tmpdir(), 'tamso-phone-'))
    const args = [...SWITCHES, ...(options.switches ?? [])]
    return [profile, await chromium.launchPersistentContext(profile, { executablePath, args, ...device })]
  }
  browser ??= chromium.launch({ executablePath, args: SWITCHES })
  const context = await (await browser).newContext(device)
  const profile = `window-${crypto.randomUUID()}`
  windows.set(profile, context)
  return [profile, context]
}

/** For failures that only come now and then. What is covered or closing has no place in this text, but in the picture. */
async function tellWhatIsShown(page: Page, errors: readonly string[]): Promise<void> {
  const picture = join(tmpdir(), `tamso-failed-${Date.now()}.png`)
  const shown = page.locator('body').ariaSnapshot({ timeout: 5000 })
  const isTaken = page.screenshot({ path: picture, timeout: 5000 })
  const [text] = await Promise.all([shown, isTaken]).catch(error => [String(error)])
  console.log(`When the test failed, the phone showed (${picture}):\n${text}`, errors)
}
