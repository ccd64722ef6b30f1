/** What a practitioner waits for after a step of two hours on the Qi Men board. */
import type { Page } from 'playwright-core'
import { onPhone, PHONE, slowDown } from './support/phone'

const NOTE = { PaipanType: 30, PaipanTypeDate: [2024, 8, 15, 10, 30] }

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    await page.goto(`${address}#/paipanview?note_json=${encodeURIComponent(JSON.stringify(NOTE))}`)
    await page.waitForSelector('[data-palace]')
    await page.getByRole('button', { name: '菜单' }).click()
    await page.getByRole('menuitemcheckbox', { name: '切换时间' }).click()
    await page.getByRole('button', { name: '下一时辰' }).waitFor()
    for (const [rate, processor] of [
      [1, ''],
      [PHONE, `, on a processor ${PHONE} times slower`],
    ] as const) {
      await slowDown(page, rate)
      const times = await timesToStep(page)
      report(
        `Qi Men: step of two hours until the board is laid out anew${processor}`,
        `${times[10].toFixed(1)} ms`,
      )
    }
  })
}

/** The shortest time first. */
const timesToStep = (page: Page): Promise<number[]> =>
  page.evaluate(async () => {
    const times: number[] = []
    for (let step = 0; step < 21; step++) {
      await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
      const start = performance.now()
      document.querySelector<HTMLElement>('[aria-label=下一时辰]')!.click()
      // The screen is drawn by the end of the tap; asking for a measure lays it out.
      await Promise.resolve()
      document.body.getBoundingClientRect()
      times.push(performance.now() - start)
    }
    return times.sort((a, b) => a - b)
  })
