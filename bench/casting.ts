/** What a practitioner waits for after the tap on "起  课", on a processor as slow as a phone's. */
import type { Page } from 'playwright-core'
import { onPhone, PHONE, slowDown } from './support/phone'

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    await page.goto(address)
    await page.getByRole('button', { name: '八字', exact: true }).click()
    await page.getByLabel('姓名：').fill('李清照')
    // The pages beside it have been loaded by then, as they have while a user types.
    await page.waitForTimeout(1500)
    const times: number[] = []
    for (const rate of [1, PHONE]) {
      await slowDown(page, rate)
      for (let turn = 0; turn < 6; turn++) times.push(await timeToBoard(page))
    }
    const middle = (from: number) => `${times.slice(from, from + 5).sort((a, b) => a - b)[2]} ms`
    report('tap on 起  课 until the Bazi board is drawn, the first time', `${times[0]} ms`)
    report('the same later, the middle one of five', middle(1))
    report(`the same on a processor ${PHONE} times slower`, middle(7))
  })
}

/** From the tap to the frame in which the last line of the board stands. */
async function timeToBoard(page: Page): Promise<number> {
  const time = await page.evaluate(
    () =>
      new Promise<number>(resolve => {
        const button = [...document.querySelectorAll('button')].find(
          ({ textContent }) => textContent === '起  课',
        )!
        const start = performance.now()
        button.click()
        const look = () => {
          if (document.body.textContent.includes('起运：'))
            setTimeout(() => resolve(performance.now() - start))
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      }),
  )
  await page.getByRole('button', { name: '返回' }).click()
  await page.waitForFunction(() => !document.body.textContent.includes('起运：'))
  return Math.round(time)
}
