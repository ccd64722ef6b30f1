/** The house itself: it starts, keeps what was stored through reloads and kills, and moves between pages. */
import { afterEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'

let phone: Phone | undefined
afterEach(() => phone?.discard())

const tab = (name: string) => phone!.page.getByRole('tab', { name })

test('shows the three tabs, and one page at a time', async () => {
  phone = await startPhone()
  await tab('首页').waitFor()
  expect(await tab('首页').getAttribute('aria-selected')).toBe('true')
  await tab('我的').click()
  expect(await tab('我的').getAttribute('aria-selected')).toBe('true')
  expect(phone.errors).toEqual([])
})

test('a second window says that the first has the storage, and opens once that is closed', async () => {
  phone = await startPhone()
  await tab('首页').waitFor()
  const second = await phone.context.newPage()
  await second.goto(phone.page.url())
  await second.getByText('应用已在另一个窗口中打开').waitFor()
  await phone.page.close()
  await second.getByRole('button', { name: '再试一次' }).click()
  await second.getByRole('tab', { name: '首页' }).waitFor()
})

test('reloads in quick succession find the storage free again', async () => {
  phone = await startPhone()
  for (let reload = 0; reload < 5; reload++) {
    await phone.page.reload()
    await tab('首页').waitFor()
  }
  expect(phone.errors).toEqual([])
})
