/** What a practitioner waits for after a step of two hours on the Qi Men board. */
import { onPhone, reportRedraws } from './support/phone'

const NOTE = { PaipanType: 30, PaipanTypeDate: [2024, 8, 15, 10, 30] }

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    await page.goto(`${address}#/paipanview?note_json=${encodeURIComponent(JSON.stringify(NOTE))}`)
    await page.waitForSelector('[data-palace]')
    await page.getByRole('button', { name: '菜单' }).click()
    await page.getByRole('menuitemcheckbox', { name: '切换时间' }).click()
    await page.getByRole('button', { name: '下一时辰' }).waitFor()
    const name = 'Qi Men: step of two hours until the board is laid out anew'
    await reportRedraws(page, report, name, '[aria-label=下一时辰]')
  })
}
