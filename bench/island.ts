/** The public gallery at its longest: how evenly a wall of 300 pictures scrolls. */
import { addCreation, publish } from '../tests/stand-ins/ai/island'
import { startAiServer } from '../tests/stand-ins/ai-server'
import { framesOfScroll, onPhone, PHONE, slowDown } from './support/phone'

const PICTURES = 300

export async function run(report: (name: string, value: string) => void): Promise<void> {
  const ai = await startAiServer()
  for (let count = 0; count < PICTURES; count++) publish(ai, addCreation(ai, 7))
  const configuration = { aiServerAddress: ai.address, imageHost: `${ai.address}/pictures/` }
  const measured = onPhone(async (page, { address }) => {
    await page.goto(`${address}#/creative-gallery`)
    const wall = page.locator('main').last()
    await page.getByText('画友').first().waitFor()
    while ((await page.getByText('~ 没有更多了 ~').count()) === 0) {
      await wall.evaluate(body => body.scrollTo(0, body.scrollHeight))
      await page.waitForTimeout(100)
    }
    await page.waitForFunction(() => [...document.images].every(picture => picture.complete))
    report('pictures on the wall', String(await wall.locator('button img:first-child').count()))
    for (const [name, rate] of [
      ['on this computer', 1],
      ['on a processor like a phone’s', PHONE],
    ] as const) {
      await wall.evaluate(body => body.scrollTo(0, 0))
      await page.waitForTimeout(500)
      await slowDown(page, rate)
      const frames = (await framesOfScroll(page, 3000)).sort((a, b) => a - b)
      report(`longest frame while it is scrolled, ${name}`, `${frames.at(-1)!.toFixed(1)} ms`)
      report(
        '  of a hundred frames, the longest but one',
        `${frames[Math.floor(frames.length * 0.98)]!.toFixed(1)} ms`,
      )
    }
  }, configuration)
  await measured.finally(() => ai.stop())
}
