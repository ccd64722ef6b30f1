/** A finger on the phone's screen, for what a browser makes of real touches: scrolling, swipes and their speed. */
import type { Locator, Page } from 'playwright-core'

export interface Point {
  readonly x: number
  readonly y: number
}

/** Waits until nothing moves any more: a tap on what moves would miss it. */
export async function standStill(page: Page): Promise<void> {
  await page.evaluate(() => {
    const ending = document
      .getAnimations()
      // What follows the scrolling never ends.
      .filter(
        ({ effect, timeline }) =>
          timeline === document.timeline && effect?.getComputedTiming().endTime !== Infinity,
      )
    return Promise.allSettled(ending.map(({ finished }) => finished))
  })
}

const pageOf = (target: Page | Locator): Page => ('page' in target ? target.page() : target)

/**
 * A point of the screen or of what stands there: its middle, or the one that `at` counts from its upper left corner. It
 * waits until nothing moves and nothing covers the target: what is read of a moving thing is wrong when it is touched.
 */
export async function pointOn(target: Page | Locator, at?: Point): Promise<Point> {
  await standStill(pageOf(target))
  const isScreen = !('page' in target)
  if (!isScreen) await target.tap({ trial: true, position: at })
  const { x, y, width, height } = isScreen
    ? { x: 0, y: 0, ...target.viewportSize()! }
    : (await target.boundingBox())!
  return { x: x + (at?.x ?? width / 2), y: y + (at?.y ?? height / 2) }
}

export interface Swipe {
  /** Where the finger comes down, as `pointOn` takes it. */
  readonly at?: Point
  /** One for each frame. */
  readonly steps?: number
  /** So many swipes in quick succession. */
  readonly times?: number
}

/** Draws a finger over the screen at an even speed, `way` from where it came down. */
export async function swipe(target: Page | Locator, way: Partial<Point>, options: Swipe = {}): Promise<void> {
  const { at, steps = 8, times = 1 } = options
  const from = await pointOn(target, at)
  const page = pageOf(target)
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', points: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points })
  for (let time = 0; time < times; time++) {
    await touch('touchStart', [from])
    for (let step = 1; step <= steps; step++) {
      const part = step / steps
      await touch('touchMove', [{ x: from.x + (way.x ?? 0) * part, y: from.y + (way.y ?? 0) * part }])
      await new Promise(resolve => setTimeout(resolve, 16))
    }
    await touch('touchEnd', [])
  }
  await session.detach()
}
