/** What a practitioner waits for after a step of two hours on the Qi Men board. */
import { onPhone, PHONE, slowDown, timeToRedraw } from './support/phone'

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
      report(
        `Qi Men: step of two hours until the board is laid out anew${processor}`,
        await timeToRedraw(page, '[aria-label=下一时辰]'),
      )
    }
  })
}
