/** The pickers of the casting forms under a hurried finger. */
import { afterEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { swipe } from './touch'

let phone: Phone | undefined
afterEach(() => phone?.discard())

const wheel = (name: string) => phone!.page.getByRole('spinbutton', { name, exact: true })
const button = (name: string | RegExp) => phone!.page.getByRole('button', { name, exact: true })
const moment = () => button(/^\d+-\d\d-\d\d +\d\d:\d\d/)

/** Flings a wheel by some pixels. */
const fling = (name: string, way: number) => swipe(wheel(name), { y: way }, { steps: 5 })

test('a wheel turns as soon as it is seen, and what it shows is taken while it still turns', async () => {
  phone = await startPhone()
  const { page } = phone
  await button('八字').click()
  await moment().click()
  await page.getByLabel('年月日时分').fill('199303270255')
  // Down is also how a sheet is pushed away.
  await fling('年', 180)
  await button('确定').tap()
  const taken = await moment().innerText()
  expect(taken).toMatch(/-03-27\s+02:55$/)
  expect(Number.parseInt(taken, 10)).toBeLessThan(1993)
  await wheel('年').waitFor({ state: 'detached' })
  expect(await moment().innerText()).toBe(taken)
  expect(phone.errors).toEqual([])
})

test('digits that name no moment are refused, and an unfinished entry is not passed over', async () => {
  phone = await startPhone()
  const { page } = phone
  await button('八字').click()
  const before = await moment().innerText()
  await moment().click()
  const digits = page.getByLabel('年月日时分')
  for (const [typed, message] of [
    ['199902301200', '时间格式不正确！'],
    ['19930327025', '请输入完整的12位时间，格式为YYYYMMDDHHmm'],
  ] as const) {
    await digits.fill(typed)
    await button('确定').tap()
    await page.getByText(message).waitFor()
    expect(await wheel('年').isVisible()).toBe(true)
  }
  // What was touched last counts.
  await fling('年', 180)
  await button('确定').tap()
  await wheel('年').waitFor({ state: 'detached' })
  expect((await moment().innerText()).slice(4)).toBe(before.slice(4))
  expect(await moment().innerText()).not.toBe(before)
  expect(phone.errors).toEqual([])
})

test('eight digits are a whole birth date', async () => {
  phone = await startPhone()
  const { page } = phone
  await button('六壬').click()
  await button('本命').click()
  await button('1980-07-01').click()
  await page.getByPlaceholder('格式：年月日(19930327)').fill('19651003')
  await button('确定').tap()
  await button('1965-10-03').waitFor()
  expect(phone.errors).toEqual([])
})
