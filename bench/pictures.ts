/** How long the picture of a board takes, in the system's font and in the Kai font, which goes into it. */
import type { Page } from 'playwright-core'
import { launch } from '../tests/launch'
import { setPreferences } from '../tests/preferences'
import { onPhone, PHONE, slowDown } from './support/phone'

const NOTE = {
  PaipanType: 10,
  PaipanTypeDate: [1990, 5, 15, 10, 30],
  PaipanCustomers: [{ name: '李清照', gender: 1 }],
}

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    await page.goto(address)
    await page.getByRole('tab').first().waitFor()
    await slowDown(page, PHONE)
    for (const [fontTypeId, font] of ["the system's font", 'the Kai font'].entries()) {
      await page.goto(address)
      await setPreferences(page, { fontTypeId })
      await launch(page, `/paipanview?note_json=${encodeURIComponent(JSON.stringify(NOTE))}`)
      await page.waitForSelector('[data-kind=cycle]')
      await page.evaluate(() => document.fonts.ready)
      const times: number[] = []
      for (let turn = 0; turn < 4; turn++) times.push(await timeToPicture(page))
      const later = times.slice(1).sort((a, b) => a - b)[1]
      report(`picture of a Bazi board in ${font}, the first and a later one`, `${times[0]} ms, ${later} ms`)
    }
  })
}

async function timeToPicture(page: Page): Promise<number> {
  const time = await page.evaluate(async () => {
    const begin = performance.now()
    document.querySelector<HTMLElement>('[aria-label=分享]')!.click()
    while (!document.querySelector<HTMLImageElement>('img[alt=截图]')?.complete)
      await new Promise(requestAnimationFrame)
    return Math.round(performance.now() - begin)
  })
  await page.getByRole('button', { name: '关闭' }).click()
  await page.locator('img[alt=截图]').waitFor({ state: 'detached' })
  return time
}
