/** The casting home as a finger and a Chinese keyboard use it, from the title strip to the opened chart. */
import { afterEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { compose } from './input-method'
import { storedPreference } from './preferences'
import { swipe } from './touch'

let phone: Phone | undefined
afterEach(() => phone?.discard())

const title = (name: string) => phone!.page.getByRole('button', { name, exact: true })
const shownTitle = () => phone!.page.locator('[aria-current=page]').innerText()
const swipeBy = (x: number) => swipe(phone!.page, { x }, { at: { x: 195 - x / 2, y: 500 } })

test('a swipe turns to the next page; a restart opens the page that was shown last', async () => {
  phone = await startPhone()
  expect(await shownTitle()).toBe('日历')
  await title('奇门').click()
  await phone.page.getByLabel('占事：').fill('求财')
  await swipeBy(-270)
  await phone.page.getByLabel('姓名：').waitFor()
  await expect.poll(shownTitle).toBe('八字')
  // A page that is out of sight is gone, but not what was typed into it.
  await phone.page.getByLabel('占事：').waitFor({ state: 'detached' })
  await swipeBy(270)
  expect(await phone.page.getByLabel('占事：').inputValue()).toBe('求财')
  await phone.page.getByLabel('姓名：').waitFor({ state: 'detached' })
  await expect.poll(() => storedPreference(phone!.page, 'selectPageId')).toBe(2)
  await phone.close()
  phone = await startPhone({ profile: phone.profile })
  await phone.page.getByLabel('占事：').waitFor()
  expect(await shownTitle()).toBe('奇门')
  expect(phone.errors).toEqual([])
})

test('a title that is tapped while the pages still glide shows its own page', async () => {
  phone = await startPhone()
  await title('八字').tap()
  await phone.page.getByLabel('姓名：').waitFor()
  await swipeBy(270)
  await title('六爻').tap()
  // Longer than any glide.
  await new Promise(resolve => setTimeout(resolve, 800))
  expect(await shownTitle()).toBe('六爻')
  await phone.page.getByRole('radio', { name: '摇卦' }).waitFor()
})

test('a question, its people and a live number reach the chart, and stay on the form', async () => {
  phone = await startPhone()
  const { page } = phone
  await title('六壬').click()

  // The keyboard composes a word from its sounds; Enter then takes the word and does not leave the field.
  const question = page.getByLabel('占事：')
  await question.tap()
  const keyboard = await compose(page, 'q', 'qiu', '求财')
  await keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', key: 'Enter', windowsVirtualKeyCode: 229 })
  await keyboard.send('Input.insertText', { text: '求财' })
  expect(await question.evaluate(field => field === document.activeElement)).toBe(true)
  expect(await question.inputValue()).toBe('求财')

  for (const name of ['甲', '乙', '丙']) {
    await title('本命').click()
    await page.getByLabel('课主姓名').last().fill(name)
  }
  expect(await title('本命').count()).toBe(0)
  await page.getByLabel('删除课主').nth(1).click()
  const names = page.getByLabel('课主姓名')
  expect([await names.first().inputValue(), await names.last().inputValue()]).toEqual(['甲', '丙'])

  await page.getByRole('radio', { name: '活时' }).click()
  const cast = page.getByRole('button', { name: /起\s+课/ })
  await cast.click()
  await page.getByText('请先输入活时信息!').waitFor()
  const number = page.getByRole('textbox', { name: '报数' })
  await number.fill('27')
  await cast.click()
  await page.getByRole('button', { name: '返回' }).click()

  await expect.poll(() => cast.isVisible()).toBe(true)
  expect(await number.inputValue()).toBe('27')
  expect(await question.inputValue()).toBe('求财')
  expect(phone.errors).toEqual([])
})
