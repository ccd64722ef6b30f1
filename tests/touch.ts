/** A finger on the phone's screen, for what a browser makes of real touches: scrolling, swipes and their speed. */
import type { Page } from 'playwright-core'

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

/** Draws a finger over the screen at an even speed, one step for each frame. */
export async function swipe(page: Page, from: Point, to: Point, steps = 8): Promise<void> {
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', points: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points })
  await touch('touchStart', [from])
  for (let step = 1; step <= steps; step++) {
    const part = step / steps
    await touch('touchMove', [{ x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part }])
    await new Promise(resolve => setTimeout(resolve, 16))
  }
  await touch('touchEnd', [])
  await session.detach()
}
