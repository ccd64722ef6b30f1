/** The four-pillars board in the browser: luck beside the natal pillars, its options, and room for every character. */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { crowdedTexts, enlargeLetters, openChart } from './boards'
import { type Phone, startPhone } from './browser'
import { storedPreference } from './preferences'

const NOTE = {
  PaipanType: 10,
  PaipanTypeDate: [1990, 5, 15, 0, 30],
  PaipanCustomers: [{ name: '李清照', gender: 1 }],
}

let phone: Phone
beforeEach(async () => {
  phone = await startPhone({ width: 360, height: 640 })
  await phone.page.clock.setFixedTime('2026-12-31T12:00:00+08:00')
  await open()
})
afterEach(() => phone.discard())

async function open(): Promise<void> {
  await openChart(phone, NOTE)
  await cell('cycle', '2017').waitFor()
}

const cell = (strip: string, text: string) =>
  phone.page.locator(`[data-kind=${strip}] button`, { hasText: text }).first()
/** What stands in a row of the table, after its label. */
const row = async (label: string) =>
  (await phone.page.locator(`[data-row=${label}]`).innerText()).split(/\s+/).slice(1)

test('each tap in the luck panel brings its pillar to the table', async () => {
  const { page } = phone
  const titles = async () => (await row('日期')).slice(4).join()
  expect(await row('天干')).toEqual([...'庚辛庚丙甲丙'])
  await cell('cycle', '2027').tap()
  await cell('year', '2030').tap()
  await cell('month', '清明').tap()
  await cell('day', '4/7').tap()
  await expect.poll(titles).toBe('大运,流年,流月,流日')
  expect((await row('天干')).slice(4)).toEqual([...'乙庚庚壬'])
  await cell('day', '4/7').tap()
  await expect.poll(titles).toBe('大运,流年,流月')
  await page.getByRole('button', { name: '今', exact: true }).tap()
  await expect.poll(async () => (await row('天干')).slice(4)).toEqual([...'甲丙'])

  await page.getByRole('switch', { name: '全部流年' }).tap()
  await page.locator('[data-kind=grid] button', { hasText: '庚戌' }).last().tap()
  await expect.poll(async () => (await row('地支')).slice(4).at(-1)).toBe('戌')
  await page.getByText('四柱', { exact: true }).tap()
  await expect.poll(titles).toBe('')
  await expect.poll(() => storedPreference(page, 'bzIsHideLiuYun')).toBe(true)
  await open()
  expect(await titles()).toBe('')
  expect(await page.getByRole('switch', { name: '全部流年' }).getAttribute('aria-checked')).toBe('true')
  expect(phone.errors).toEqual([])
})

test('the hours can be stepped through, across midnight and back', async () => {
  const { page } = phone
  await page.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('menuitemcheckbox', { name: '切换时间' }).tap()
  await page.getByRole('button', { name: '上一时辰' }).tap()
  await page.getByText('1990-05-14(四月二十) 22:30').waitFor()
  expect((await row('地支')).slice(2, 4)).toEqual([...'卯亥'])
  await page.getByRole('button', { name: '还原时间' }).tap()
  await page.getByText('1990-05-15(四月廿一) 00:30').waitFor()
  expect(phone.errors).toEqual([])
})

test('with large letters on a small screen every character has its room', async () => {
  const { page } = phone
  await cell('month', '大雪').tap()
  await cell('day', '12/10').tap()
  await page.locator('[data-row=神煞] button').tap()
  await enlargeLetters(page)
  expect(await crowdedTexts(page, '[role=tabpanel]', '[data-row] > *, [data-kind] > *')).toEqual([])
  // Not one long row of digits.
  expect(await crowdedTexts(page, '[data-kind=day]', 'button', 1)).toEqual([])
})
