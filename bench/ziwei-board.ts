/** What a practitioner waits for after a tap on a palace of the Zi Wei board. */
import { onPhone, reportRedraws } from './support/phone'

const NOTE = {
  PaipanType: 20,
  PaipanTypeDate: [1988, 10, 3, 14, 20],
  PaipanCustomers: [{ name: '李清照', gender: 0 }],
}

export function run(report: (name: string, value: string) => void): Promise<void> {
  return onPhone(async (page, { address }) => {
    await page.goto(`${address}#/paipanview?note_json=${encodeURIComponent(JSON.stringify(NOTE))}`)
    await page.waitForSelector('[data-palace]')
    await reportRedraws(page, report, 'tap on a palace until the board is laid out anew', '[data-palace]')
  })
}
