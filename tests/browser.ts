/** A phone for the browser tests: the built application in headless Chromium, with a storage of its own. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { inject, TestRunner } from 'vitest'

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
  /** Further switches for the browser, such as the one for a microphone that hears a made-up sound. */
  readonly switches?: readonly string[]
}

export interface Phone {
  readonly page: Page
  readonly context: BrowserContext
  readonly profile: string
  /** Errors that reached the window or the console. */
  readonly errors: string[]
  /** Closes the browser and keeps the storage, so that `startPhone({ profile })` can go on with it. */
  close(): Promise<void>
  /** Ends the browser's processes at once, as a phone does that runs out of memory. */
  kill(): Promise<void>
  /** Closes the browser and throws the storage away. */
  discard(): Promise<void>
}

/** Addresses where nothing answers, so that a test without servers never waits for the network. */
const NO_SERVERS = { notesServerAddress: 'http://127.0.0.1:9', aiServerAddress: 'http://127.0.0.1:9' }

export async function startPhone(options: PhoneOptions = {}): Promise<Phone> {
  const profile = options.profile ?? mkdtempSync(join(tmpdir(), 'tamso-phone-'))
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: process.env.TAMSO_CHROMIUM || '/usr/bin/chromium',
    viewport: { width: options.width ?? 390, height: options.height ?? 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    serviceWorkers: options.address ? 'allow' : 'block',
    permissions: options.permissions ? [...options.permissions] : undefined,
    args: [
      '--disable-gpu',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      ...(options.switches ?? []),
    ],
  })
  if (!options.address) {
    await context.route('**/configuration.json', route =>
      route.fulfill({ json: { ...NO_SERVERS, ...options.configuration } }),
    )
  }
  const page = context.pages()[0] ?? (await context.newPage())
  const errors: string[] = []
  page.on('pageerror', error => errors.push(String(error)))
  page.on('console', message => {
    if (message.type() === 'error' && !/Failed to load resource/.test(message.text()))
      errors.push(message.text())
  })
  await page.goto(options.address ?? inject('application'))
  const close = () => context.close()
  return {
    page,
    context,
    profile,
    errors,
    close,
    async kill() {
      const session = await context.newCDPSession(page)
      await session.send('Browser.crash' as never).catch(() => undefined)
      await close().catch(() => undefined)
    },
    async discard() {
      if (TestRunner.getCurrentTest()?.result?.state === 'fail') await tellWhatIsShown(page, errors)
      await close()
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/** For failures that only come now and then. What is covered or closing has no place in this text, but in the picture. */
async function tellWhatIsShown(page: Page, errors: readonly string[]): Promise<void> {
  const picture = join(tmpdir(), `tamso-failed-${Date.now()}.png`)
  const shown = page.locator('body').ariaSnapshot({ timeout: 5000 })
  const isTaken = page.screenshot({ path: picture, timeout: 5000 })
  const [text] = await Promise.all([shown, isTaken]).catch(error => [String(error)])
  console.log(`When the test failed, the phone showed (${picture}):\n${text}`, errors)
}

/** Begins as the phone does that starts the application for a path. */
export async function launch(page: Page, path: string): Promise<void> {
  const [application] = page.url().split('#')
  // What the last tap has changed is written behind it; no user leaves within the same moment.
  await page.waitForTimeout(500)
  // An application that is still starting would take the path for its own, and leave none to the next start.
  await page.goto('about:blank')
  await page.goto(`${application}#${path}`)
}
