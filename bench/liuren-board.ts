/** What a practitioner waits for after a step of two hours, in the layouts with the least and the most on the board. */
import type { Page } from 'playwright-core'
import { onPhone, reportRedraws, slowDown } from './support/phone'

const NOTE = { PaipanType: 0, PaipanTypeDate: [2004, 8, 13, 16, 0], LiuRenYuejiang: 6 }

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    await page.goto(`${address}#/paipanview?note_json=${encodeURIComponent(JSON.stringify(NOTE))}`)
    await choose(page, '切换时间')
    for (const layout of ['竖排-纯文字', '十二宫格']) {
      await slowDown(page, 1)
      await choose(page, '切换排版')
      await page.getByRole('radio', { name: layout }).click()
      await page.getByRole('radio', { name: layout }).waitFor({ state: 'detached' })
      const name = `${layout}: a step of two hours until the board is laid out`
      await reportRedraws(page, report, name, '[aria-label=下一时辰]')
    }
  })
}

async function choose(page: Page, entry: string): Promise<void> {
  await page.getByRole('button', { name: '菜单' }).click()
  await page.getByText(entry, { exact: true }).click()
  await page.locator('[role=menu]').waitFor({ state: 'detached' })
}
