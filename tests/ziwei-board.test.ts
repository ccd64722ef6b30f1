/** The Zi Wei board in the browser: palaces to tap, plates to choose, and the same board beside the four pillars. */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { crowdedTexts, enlargeLetters, openChart } from './boards'
import { type Phone, startPhone } from './browser'

const WOMAN = {
  PaipanType: 20,
  PaipanTypeDate: [1988, 10, 3, 14, 20],
  PaipanCustomers: [{ name: '李清照', gender: 0 }],
}

let phone: Phone
beforeEach(async () => {
  phone = await startPhone()
  await phone.page.clock.setFixedTime('2026-12-31T12:00:00+08:00')
})
afterEach(() => phone.discard())

const palace = (branch: string) => phone.page.locator(`[data-palace=${branch}]`)

test('a tap on a palace shows all others from there, and another plate casts anew', async () => {
  const { page } = phone
  await openChart(phone, WOMAN)
  await page.getByText('出生后8年7个月10天 八字起运').waitFor()
  expect(await palace('寅').innerText()).toContain('2~11')
  expect(await palace('辰').innerText()).toContain('福德-身')
  expect(await palace('午').getAttribute('aria-pressed')).toBe('true')
  await page.getByText('办公室、厂房').waitFor()

  await palace('寅').tap()
  await page.getByText('命宫就是自己').waitFor()
  expect(await palace('午').innerText()).toContain('命之官')
  await palace('寅').tap()
  await page.getByText('未选择宫位').waitFor()
  await page.getByText('人盘', { exact: true }).tap()
  await expect.poll(() => palace('寅').innerText()).not.toContain('命宫')
  expect(phone.errors).toEqual([])
})

test('beside the four pillars: it follows the hour, and the menu takes it away', async () => {
  const { page } = phone
  await openChart(phone, { ...WOMAN, PaipanType: 10 })
  const menu = async (entry: string) => {
    await page.getByRole('button', { name: '菜单' }).tap()
    await page.getByRole('menuitemcheckbox', { name: entry }).tap()
  }
  await menu('切换时间')
  await page.getByRole('tab', { name: '紫微同参' }).tap()
  await expect.poll(() => palace('寅').innerText()).toContain('命宫')
  await page.getByRole('tab', { name: '八字命盘' }).tap()
  await page.getByRole('button', { name: '下一时辰' }).tap()
  await page.getByRole('tab', { name: '紫微同参' }).tap()
  await expect.poll(() => palace('丑').innerText()).toContain('命宫')
  await menu('紫微同参')
  await page.getByRole('tab', { name: '紫微同参' }).waitFor({ state: 'detached' })
  await page.locator('[data-row=天干]').waitFor()

  await openChart(phone, { ...WOMAN, PaipanType: 10, PaipanTypeDate: [] })
  await menu('紫微同参')
  await page.getByRole('tab', { name: '紫微同参' }).tap()
  await page.getByRole('paragraph').filter({ hasText: '无法排盘' }).waitFor()
  expect(phone.errors).toEqual([])
})

test('with large letters on a small screen every character has its room', async () => {
  const { page } = phone
  await page.setViewportSize({ width: 360, height: 640 })
  // A palace with more than ten stars.
  await openChart(phone, { ...WOMAN, PaipanTypeDate: [1937, 9, 1, 18, 0], PaipanCustomers: [{ gender: 1 }] })
  await palace('寅').waitFor()
  await enlargeLetters(page)
  const area = '*:has(> [data-palace])'
  expect(await crowdedTexts(page, area, `[data-palace], ${area} > *`)).toEqual([])
})

test('the strengths of two neighbouring stars stand apart on the smallest screen', async () => {
  const { page } = phone
  await page.setViewportSize({ width: 360, height: 640 })
  await openChart(phone, { ...WOMAN, PaipanTypeDate: [1949, 3, 11, 20, 11] })
  await palace('戌').tap()
  const strengths = palace('酉').locator('b[data-kind]')
  await expect.poll(() => strengths.allInnerTexts()).toEqual(['99', '10'])
  const [one, other] = await strengths.evaluateAll(texts => texts.map(text => text.getBoundingClientRect()))
  expect(one!.right < other!.left || one!.bottom < other!.top + 1).toBe(true)
})
