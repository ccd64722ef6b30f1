/** What a practitioner waits for after the tap on "起  课", on a processor as slow as a phone's. */
import type { Page } from 'playwright-core'
import { onPhone, PHONE, slowDown } from './support/phone'

/** Each school's form, and a text that stands on its board alone. */
const BOARDS = [
  { tab: '八字', sign: '起运：', name: '李清照' },
  { tab: '六爻', sign: '旬空: ' },
  { tab: '紫微', sign: '八字起运', name: '李清照' },
  { tab: '奇门', sign: '旬首：' },
  { tab: '六壬', sign: '天马:' },
] as const

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    for (const { tab, sign, ...person } of BOARDS) {
      await slowDown(page, 1)
      await page.goto(address)
      await page.getByRole('button', { name: tab, exact: true }).click()
      if ('name' in person) await page.getByLabel('姓名：').fill(person.name)
      // The pages beside it have been loaded by then, as they have while a user types.
      await page.waitForTimeout(1500)
      const times: number[] = []
      for (const rate of [1, PHONE]) {
        await slowDown(page, rate)
        for (let turn = 0; turn < 6; turn++) times.push(await timeToBoard(page, sign))
      }
      const middle = (from: number) => `${times.slice(from, from + 5).sort((a, b) => a - b)[2]} ms`
      report(`${tab}: tap on 起  课 until the board is drawn, the first time`, `${times[0]} ms`)
      report('the same later, the middle one of five', middle(1))
      report(`the same on a processor ${PHONE} times slower`, middle(7))
    }
  })
}

/** From the tap to the frame in which the last line of the board stands. */
async function timeToBoard(page: Page, sign: string): Promise<number> {
  const time = await page.evaluate(
    text =>
      new Promise<number>(resolve => {
        const button = [...document.querySelectorAll('button')].find(
          ({ textContent }) => textContent === '起  课',
        )!
        const start = performance.now()
        button.click()
        const look = () => {
          if (document.body.textContent.includes(text)) setTimeout(() => resolve(performance.now() - start))
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      }),
    sign,
  )
  await page.getByRole('button', { name: '返回' }).click()
  await page.waitForFunction(text => !document.body.textContent.includes(text), sign)
  return Math.round(time)
}
