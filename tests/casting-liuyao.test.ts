/** Casting a hexagram as a finger does it: with coins, one by one and six at once, and line by line. */
import type { Locator } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { signIn } from './sign-in'
import { type NotesServer, startNotesServer } from './stand-ins/notes-server'
import { pointOn } from './touch'

let server: NotesServer
let phone: Phone
beforeEach(async () => {
  server = await startNotesServer({ notebooks: ['占问'] })
  phone = await startPhone({ configuration: { notesServerAddress: server.address } })
  await openCoins()
})
afterEach(async () => {
  const { errors } = phone
  await phone.discard()
  await server.stop()
  expect(errors).toEqual([])
})

const button = (name: string | RegExp): Locator => phone.page.getByRole('button', { name, exact: true })

async function openCoins(): Promise<void> {
  await button('六爻').tap()
  await phone.page.getByRole('radio', { name: '摇卦' }).tap()
}
const cast = () => button(/起\s+课/).tap()

/** The lines on the screen, the bottom one first. */
const lines = () =>
  phone.page.getByRole('img', { name: /爻 / }).evaluateAll(bars => bars.map(bar => bar.ariaLabel!.slice(3)))
const thrownLines = async () => (await lines()).filter(name => name !== '未摇').length

test('six coins thrown one by one: the same finger throws and stops, and a full hexagram is cleared only after a question', async () => {
  const { page } = phone
  const { x, y } = await pointOn(button('单次摇第1爻'))
  const tap = () => page.touchscreen.tap(x, y)
  for (let line = 1; line <= 6; line++) {
    await button(`单次摇第${line}爻`).waitFor()
    await tap()
    await button('停止').waitFor()
    if (line === 6) break
    await tap()
  }
  // The coins are stopped, and the sixth line is still missing.
  await cast()
  await page.getByText('请先摇卦！卦爻不全！').waitFor()
  expect((await lines()).indexOf('未摇')).toBe(5)
  await button('单次摇第6爻').tap()
  await button('停止').tap()
  await expect.poll(thrownLines).toBe(6)
  const thrown = await lines()

  await cast()
  await button('返回').tap()
  await button('重新摇卦').tap()
  await button('取消').tap()
  await button('取消').waitFor({ state: 'detached' })
  expect(await lines()).toEqual(thrown)
  await button('重新摇卦').tap()
  await button('确定').tap()
  await button('单次摇第1爻').waitFor()
  expect(await thrownLines()).toBe(0)
})

test('six lines thrown at once reach the chart; a single throw then begins a new hexagram', async () => {
  await button('一键摇六爻').tap()
  await button('停止').waitFor()
  expect(await button(/单次/).count()).toBe(0)
  await button('停止').tap()
  await expect.poll(thrownLines).toBe(6)
  await cast()
  await button('返回').tap()
  await button('单次摇第1爻').tap()
  await expect.poll(thrownLines).toBe(0)
  await button('停止').tap()
  await expect.poll(thrownLines).toBe(1)
})

test('taps set lines by hand', async () => {
  await phone.page.getByRole('radio', { name: '手动' }).tap()
  await button(/初爻/).tap()
  await button(/上爻/).tap()
  await button(/上爻/).tap()
  await expect.poll(lines).toEqual(['少阴', '少阳', '少阳', '少阳', '少阳', '老阳'])
  await cast()
  await button('返回').waitFor()
})

test('a chart cast late is saved with the moment of its last throw', async () => {
  await signIn(phone.page, server.signIn('diviner'))
  await openCoins()
  await button('不保存').tap()
  await phone.page.getByRole('radio', { name: '占问' }).tap()
  const setClock = (time: string) => phone.page.clock.setFixedTime(`2024-03-25T${time}:00+08:00`)
  for (const minute of [11, 12, 13, 14, 15, 16]) {
    await button(/单次/).tap()
    await button('停止').waitFor()
    await setClock(`09:${minute}`)
    await button('停止').tap()
    await button('停止').waitFor({ state: 'detached' })
  }
  await setClock('10:30')
  await cast()
  const saved = () => server.account('diviner').notes
  await expect.poll(saved).toHaveLength(1)
  expect(saved()[0]).toMatchObject({ PaipanType: 42, PaipanTypeDate: [2024, 3, 25, 9, 16] })
  expect(String(saved()[0]!.PaipanTypeBaoshu)).toMatch(/^[1-8]{6}$/)
})
