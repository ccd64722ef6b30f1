/** Charts are cast for the moment that the user means: the present one until another is set. */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { signIn } from './sign-in'
import { type NotesServer, startNotesServer } from './stand-ins/notes-server'
import { swipe } from './touch'

let server: NotesServer
let phone: Phone
beforeEach(async () => {
  server = await startNotesServer({ notebooks: ['占问'] })
  phone = await startPhone({ configuration: { notesServerAddress: server.address } })
  await phone.page.clock.install({ time: '2024-03-25T10:50:20+08:00' })
  await signIn(phone.page, server.signIn('diviner'))
})
afterEach(async () => {
  const { errors } = phone
  await phone.discard()
  await server.stop()
  expect(errors).toEqual([])
})

const button = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true })
const radio = (name: string) => phone.page.getByRole('radio', { name, exact: true })
const moment = () => button(/^\d+(-\d\d-\d\d|年.+) +\d\d:\d\d$/)
const later = () => phone.page.clock.fastForward('02:30:00')

/** Casts into a notebook; gives the moment of the chart as the server has it. */
async function cast(): Promise<number[]> {
  const { notes } = server.account('diviner')
  const before = notes.length
  await button(/起\s+课/).tap()
  await button('返回').waitFor()
  await phone.page.clock.runFor(1000)
  await expect.poll(() => notes.length).toBe(before + 1)
  await button('返回').tap()
  await button('返回').waitFor({ state: 'detached' })
  return notes.at(-1)!.PaipanTypeDate as number[]
}

async function open(school: string): Promise<void> {
  await button(school).tap()
  // Before the notebooks have come, there is nothing to unfold.
  await phone.page.locator('[aria-expanded=false]', { hasText: '不保存' }).tap()
  await radio('占问').tap()
}

test.each(['六壬', '奇门', '八字', '紫微', '六爻'])(
  '%s: two and a half hours later the same form casts for then, and a moment that was set stays',
  async school => {
    await open(school)
    expect(await cast()).toEqual([2024, 3, 25, 10, 50])
    await later()
    await expect.poll(() => moment().innerText()).toMatch(/^2024-03-25\s+13:20$/)
    expect(await cast()).toEqual([2024, 3, 25, 13, 20])

    await moment().tap()
    await phone.page.getByLabel('年月日时分').fill('199303270255')
    // The sheet moves by the set clock: a button that still rises would be missed.
    await phone.page.clock.runFor(1000)
    await button('确定').tap()
    expect(await cast()).toEqual([1993, 3, 27, 2, 55])
    await later()
    expect(await cast()).toEqual([1993, 3, 27, 2, 55])
  },
)

test('a month general chosen by hand outlives the renewal', async () => {
  await open('六壬')
  const general = () => button(/^月将：/)
  await general().tap()
  await phone.page.getByRole('option', { name: /^巳/ }).tap()
  await later()
  await expect.poll(() => moment().innerText()).toMatch(/13:20$/)
  expect(await general().innerText()).toMatch(/^巳/)
  await cast()
  expect(server.account('diviner').notes.at(-1)).toMatchObject({ LiuRenYuejiang: 5 })
})

test('lines that were thrown are there again after a swipe and a look at the records, with their moment', async () => {
  const { page } = phone
  await open('六爻')
  await radio('摇卦').tap()
  await page.getByLabel('占事：').fill('求财')
  await button('一键摇六爻').tap()
  await button('停止').tap()
  const lines = () =>
    page.getByRole('img', { name: /爻 / }).evaluateAll(bars => bars.map(bar => bar.ariaLabel!.slice(3)))
  await expect.poll(async () => (await lines()).includes('未摇')).toBe(false)
  const thrown = await lines()

  await swipe(page, { x: 270 }, { at: { x: 60, y: 650 } })
  await page.getByLabel('姓名：').waitFor()
  await later()
  await page.getByRole('tab', { name: '记录' }).tap()
  await button(/起\s+课/).waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: '首页' }).tap()
  await button('六爻').tap()

  expect([await lines(), await page.getByLabel('占事：').inputValue()]).toEqual([thrown, '求财'])
  expect(await cast()).toEqual([2024, 3, 25, 10, 50])
  expect(server.account('diviner').notes[0]).toMatchObject({ Title: '求财', PaipanType: 42 })
  // What was cast is done with.
  await button('八字').tap()
  await button('六爻').tap()
  await expect.poll(() => page.getByLabel('占事：').inputValue()).toBe('')
})
