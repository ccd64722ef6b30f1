/** What a practitioner waits for after a tap on a luck cycle, a year or a month. */
import { onPhone, reportRedraws } from './support/phone'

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
    for (const [kind, sign] of Object.entries({ cycle: 'luck cycle', year: 'year', month: 'month' })) {
      const name = `tap on a ${sign} until the board is laid out anew`
      await reportRedraws(page, report, name, `[data-kind=${kind}] button:not(:first-child)`)
    }
  })
}
