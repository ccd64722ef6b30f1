/** How smoothly the calendar turns: the longest frame while a finger swipes through a year of months. */
import { chromium, type Page } from 'playwright-core'
import { build } from 'vite'
import { swipe } from '../tests/touch'
import { serve } from '../tools/serve.mjs'

type Report = (name: string, value: string) => void

/** A phone of the middle class is about this many times slower than a desk computer. */
const PHONE = 4

export async function run(report: Report): Promise<void> {
  const outDir = process.env.TAMSO_DIST ?? 'dist'
  await build({ logLevel: 'error', build: { outDir, emptyOutDir: true } })
  const server = await serve({ outDir, port: 0, configuration: undefined })
  const browser = await chromium.launch({ executablePath: process.env.TAMSO_CHROMIUM })
  try {
    const context = await browser.newContext({
      viewport: { width: 390, height: 844 },
      deviceScaleFactor: 2,
      hasTouch: true,
      isMobile: true,
    })
    const page = await context.newPage()
    await page.goto(server.address)
    await page.getByText('彭祖百忌').waitFor()
    // The other pages of the home are loaded in the meantime.
    await page.waitForTimeout(3000)
    const processor = await context.newCDPSession(page)
    for (const [name, rate] of [
      ['', 1],
      [`, processor ${PHONE} times slower`, PHONE],
    ] as const) {
      await processor.send('Emulation.setCPUThrottlingRate', { rate })
      const frames = await framesOfAYear(page)
      report(`swiping through twelve months, longest frame${name}`, `${frames.at(-1)!.toFixed(1)} ms`)
      const slow = frames.filter(frame => frame > 32).length
      report(`  frames above 32 ms${name}`, `${slow} of ${frames.length}`)
    }
  } finally {
    await browser.close()
    await server.close()
  }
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
    await swipe(page, { x: 330, y: 300 }, { x: 60, y: 300 })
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
