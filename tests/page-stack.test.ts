/** Moving between pages as a phone's user does: the system's back, the swipe from the edge, what a page holds back. */
import type { Page } from 'playwright-core'
import { afterAll, afterEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { serveTestPage } from './test-page'
import { pointOn, standStill, swipe } from './touch'

const gallery = await serveTestPage('gallery')
let phone: Phone | undefined

afterEach(() => phone?.discard())

afterAll(() => gallery.close())

async function openGallery(): Promise<Page> {
  phone = await startPhone()
  await phone.page.goto(gallery.address)
  await title(phone.page, '控件').waitFor()
  return phone.page
}

const title = (page: Page, name: string) => page.getByRole('heading', { level: 1, name })
const back = (page: Page) => page.evaluate(() => history.back())

test('back asks the page first, and finds the page below as it was left', async () => {
  const page = await openGallery()
  await page.getByRole('searchbox').fill('断语')
  await page.evaluate(() => document.querySelector('main')!.scrollTo(0, 40))
  await page.getByText('下一页').tap()
  await page.getByText('held').tap()
  await title(page, '先问一次').waitFor()

  await back(page)
  await page.waitForTimeout(400)
  expect(await title(page, '先问一次').isVisible()).toBe(true)
  await back(page)
  await title(page, '第二页 7').waitFor()
  await page.keyboard.press('Escape')
  await title(page, '控件').waitFor()
  expect(await page.getByRole('searchbox').inputValue()).toBe('断语')
  expect(await page.evaluate(() => document.querySelector('main')!.scrollTop)).toBe(40)
})

test('a swipe from the edge closes one page, and only from the edge', async () => {
  const page = await openGallery()
  await page.getByText('下一页').tap()
  await page.getByText('held').tap()
  await title(page, '先问一次').waitFor()
  const swipeFrom = (x: number) => swipe(page, { x: 345, y: 10 }, { at: { x, y: 500 } })
  await swipeFrom(5)
  await page.waitForTimeout(400)
  expect(await title(page, '先问一次').isVisible()).toBe(true)
  await swipeFrom(5)
  await title(page, '先问一次').waitFor({ state: 'detached' })
  await swipeFrom(120)
  await page.waitForTimeout(400)
  expect(await title(page, '第二页 7').isVisible()).toBe(true)
})

test('back closes a sheet and leaves its page; after a reload it still leaves the application', async () => {
  const page = await openGallery()
  await page.getByRole('button', { name: '问题' }).tap()
  await page.getByText('组内记录都会删除，请谨慎！').waitFor()
  await back(page)
  await page.getByText('组内记录都会删除，请谨慎！').waitFor({ state: 'detached' })
  await page.getByText('下一页').tap()
  await title(page, '第二页 7').waitFor()
  await page.reload()
  await title(page, '控件').waitFor()
  await page.waitForTimeout(300)
  await page.goBack()
  expect(page.url()).not.toContain(gallery.address)
})

test('a hurried finger: dialogs take a tap while they fade in, and outlive the second tap that opened them', async () => {
  const page = await openGallery()
  const opener = await pointOn(page.getByRole('button', { name: '登录', exact: true }))
  const tapOpener = () => page.touchscreen.tap(opener.x, opener.y)
  // Sent together: the second one must not wait for an answer about the first.
  await Promise.all([tapOpener(), tapOpener()])
  await page.waitForTimeout(600)
  const question = page.getByText('还没有登录哦')
  expect(await question.count()).toBe(1)
  await page.getByText('我知道了').tap()
  await question.waitFor({ state: 'detached' })

  await tapOpener()
  // It still moves, and takes the tap all the same.
  const button = (await page.getByText('我知道了').boundingBox())!
  await page.touchscreen.tap(button.x + button.width / 2, button.y + button.height / 2)
  await question.waitFor({ state: 'detached' })
})

test.each([
  { opener: '确认', choice: '确定' },
  { opener: '选择', choice: '六爻' },
])(
  'the second tap of a hurried finger chooses nothing in the sheet of $opener',
  async ({ opener, choice }) => {
    const page = await openGallery()
    await page.emulateMedia({ reducedMotion: 'reduce' })
    await page.reload()
    const chosen = page.getByRole('dialog').getByRole('button', { name: choice, exact: true })
    // By the page's own clock, however busy the machine is.
    await page
      .getByRole('button', { name: opener, exact: true })
      .evaluate(async (element: HTMLElement, choice) => {
        element.click()
        await new Promise(resolve => setTimeout(resolve, 200))
        const buttons = [...document.querySelectorAll('[role=dialog] button')]
        const { x, y } = buttons.find(({ textContent }) => textContent === choice)!.getBoundingClientRect()
        const touched = document.elementFromPoint(x + 9, y + 9) as HTMLElement
        touched.click()
      }, choice)
    await page.waitForTimeout(600)
    expect(await chosen.count()).toBe(1)
    await chosen.tap()
    await chosen.waitFor({ state: 'detached' })
  },
)

test.each(['no-preference', 'reduce'] as const)(
  'keys stay in a dialog, confirm once, and find their place on the page again (motion: %s)',
  async reducedMotion => {
    const page = await openGallery()
    await page.emulateMedia({ reducedMotion })
    await page.reload()
    const opener = page.getByRole('button', { name: '确认', exact: true })
    const focused = () =>
      page.evaluate(() => {
        const element = document.activeElement!
        return element.closest('[role=dialog]') || element === document.body ? 'dialog' : element.textContent
      })
    await opener.focus()
    await page.keyboard.press('Enter')
    await page.getByRole('dialog').waitFor()
    expect(await opener.count()).toBe(0)
    for (let steps = 0; steps < 6; steps++) {
      expect(await focused()).toBe('dialog')
      await page.keyboard.press(steps < 3 ? 'Tab' : 'Shift+Tab')
    }
    await page.getByRole('button', { name: '确定', exact: true }).focus()
    await page.keyboard.press('Enter')
    await page.keyboard.press('Enter')
    await page.getByText('已清空 1 次').waitFor()
    await expect.poll(focused).toBe('确认')
    expect(await page.getByRole('dialog').count()).toBe(0)
    expect(await page.getByText('已清空 2 次').count()).toBe(0)
  },
)

test('a second finger leaves no page halfway out', async () => {
  const page = await openGallery()
  await page.getByText('下一页').tap()
  await title(page, '第二页 7').waitFor()
  await standStill(page)
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: 5, y: 400 })
  for (const x of [30, 50, 70, 90, 100]) {
    await touch('touchMove', { x, y: 400 })
    await page.waitForTimeout(60)
  }
  await touch('touchStart', { x: 100, y: 400 }, { x: 300, y: 600 })
  await touch('touchEnd')
  await expect.poll(async () => (await title(page, '第二页 7').boundingBox())!.x).toBeLessThan(200)
})

test('a fault in a dialog closes it and leaves its page', async () => {
  const page = await openGallery()
  await page.getByText('故障').tap()
  await page.getByText('画不出来').waitFor()
  await page.getByText('下一页').tap()
  await title(page, '第二页 7').waitFor()
})
