/** How smoothly the calendar turns: the longest frame while a finger swipes through a year of months. */
import type { Page } from 'playwright-core'
import { swipe } from '../tests/touch'
import { onPhone, PHONE, slowDown } from './support/phone'

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    await page.goto(address)
    await page.getByText('彭祖百忌').waitFor()
    // The other pages of the home are loaded in the meantime.
    await page.waitForTimeout(3000)
    for (const [name, rate] of [
      ['', 1],
      [`, processor ${PHONE} times slower`, PHONE],
    ] as const) {
      await slowDown(page, rate)
      const frames = await framesOfAYear(page)
      report(`swiping through twelve months, longest frame${name}`, `${frames.at(-1)!.toFixed(1)} ms`)
      const slow = frames.filter(frame => frame > 32).length
      report(`  frames above 32 ms${name}`, `${slow} of ${frames.length}`)
    }
  })
}

/** The times between the frames, the shortest first. */
async function framesOfAYear(page: Page): Promise<number[]> {
  const recording = await page.evaluateHandle(() => {
    const record = { times: [] as number[], isOver: false }
    const note = (time: number) => {
      record.times.push(time)
      if (!record.isOver) requestAnimationFrame(note)
    }
    requestAnimationFrame(note)
    return record
  })
  for (let month = 0; month < 12; month++) {
    await swipe(page, { x: -270 }, { at: { x: 330, y: 300 } })
    await page.waitForTimeout(350)
  }
  const times = await recording.evaluate(record => {
    record.isOver = true
    return record.times
  })
  return times
    .slice(1)
    .map((time, i) => time - times[i]!)
    .sort((a, b) => a - b)
}
