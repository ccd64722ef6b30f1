/** What a practitioner waits for after a tap on a luck cycle, a year or a month. */
import type { Page } from 'playwright-core'
import { onPhone, PHONE, slowDown } from './support/phone'

const NOTE = {
  PaipanType: 10,
  PaipanTypeDate: [1990, 5, 15, 10, 30],
  PaipanCustomers: [{ name: '李清照', gender: 1 }],
}

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    const path = `/paipanview?note_json=${encodeURIComponent(JSON.stringify(NOTE))}`
    await page.goto(`${address}#${path}`)
    await page.waitForSelector('[data-kind=cycle]')
    for (const [rate, processor] of [
      [1, ''],
      [PHONE, `, on a processor ${PHONE} times slower`],
    ] as const) {
      await slowDown(page, rate)
      for (const [kind, name] of Object.entries({ cycle: 'luck cycle', year: 'year', month: 'month' })) {
        const times = await timesToRedraw(page, kind)
        report(`tap on a ${name} until the board is laid out anew${processor}`, `${times[10].toFixed(1)} ms`)
      }
    }
  })
}

/** Taps one cell after the other; the shortest time first. */
const timesToRedraw = (page: Page, kind: string): Promise<number[]> =>
  page.evaluate(async strip => {
    const times: number[] = []
    for (let tap = 0; tap < 21; tap++) {
      await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
      const cells = document.querySelectorAll<HTMLElement>(`[data-kind=${strip}] button`)
      const start = performance.now()
      cells[1 + (tap % (cells.length - 1))].click()
      // The screen is drawn by the end of the tap; asking for a measure lays it out.
      await Promise.resolve()
      document.body.getBoundingClientRect()
      times.push(performance.now() - start)
    }
    return times.sort((a, b) => a - b)
  }, kind)
