/** The notes tab of a long practice: how soon its first rows stand there, and how evenly it scrolls. */
import type { Page } from 'playwright-core'
import { signIn } from '../tests/sign-in'
import { type NotesServer, startNotesServer } from '../tests/stand-ins/notes-server'
import { framesOfScroll, onPhone } from './support/phone'

const NOTES = 10_000
const TYPES = [10, 0, 45, 30, 999, 20, 2, 40]

export async function run(report: (name: string, value: string) => void): Promise<void> {
  const notes = await startNotesServer()
  addNotes(notes)
  const configuration = { notesServerAddress: notes.address, aiServerAddress: notes.address }
  const measured = onPhone(async (page, { address }) => {
    await page.goto(address)
    await signIn(page, notes.signIn('user'))
    // The first start fetches everything; a later one finds it on the phone.
    await page.waitForFunction(() => performance.now() > 2000)
    await fetched(notes)
    await page.reload()
    await page.waitForTimeout(2000)
    const times: number[] = []
    for (let turn = 0; turn < 5; turn++) times.push(await openTab(page))
    report(`first opening of the tab with ${NOTES} notes until its first rows`, `${Math.round(times[0])} ms`)
    report('later openings, the middle one', `${Math.round(times.slice(1).sort((a, b) => a - b)[2])} ms`)
    await page.waitForTimeout(2000)
    for (const [name, speed] of [
      ['reading', 1500],
      ['searching quickly', 12_000],
    ] as const) {
      const frames = await framesOfScroll(page, speed)
      report(`longest frame while ${name} (${speed} pixels a second)`, `${Math.max(...frames).toFixed(1)} ms`)
    }
    report('rows drawn', String(await page.locator('[data-row]').count()))
  }, configuration)
  await measured.finally(() => notes.stop())
}

function addNotes(server: NotesServer): void {
  for (let number = 0; number < NOTES; number++) {
    server.addNote('user', {
      Title: `问题 ${number}`,
      NotebookId: server.account('user').notebooks[0].NotebookId,
      PaipanType: TYPES[number % TYPES.length],
      PaipanTypeDate: [1950 + (number % 70), 1 + (number % 12), 1 + (number % 28), number % 24, 0],
      PaipanTypeBaoshu: 123412,
      LiuRenYuejiang: number % 12,
      PaipanAnswer: '断语'.repeat(100),
      CreatedTime: new Date(1.6e12 + number * 60_000).toISOString().slice(0, -1),
    })
  }
}

/** Completes when the phone has asked for the page after the last note. */
async function fetched(server: NotesServer): Promise<void> {
  const last = `afterUsn=${server.account('user').Usn}&`
  while (!server.requests.some(({ query }) => query.includes(last))) {
    await new Promise(resolve => setTimeout(resolve, 100))
  }
  await new Promise(resolve => setTimeout(resolve, 1000))
}

function openTab(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame)
    const [home, notes] = document.querySelectorAll<HTMLElement>('nav [role=tab]')
    home.click()
    await new Promise(resolve => setTimeout(resolve, 1000))
    const start = performance.now()
    notes.click()
    while (!document.querySelector('[data-row]')) await frame()
    // Painted, too.
    await frame()
    return performance.now() - start
  })
}
