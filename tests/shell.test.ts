/** The house itself: it starts, keeps what was stored through reloads and kills, and moves between pages. */
import { afterEach, expect, test } from 'vitest'
import { launch, type Phone, startPhone } from './browser'
import { setPreferences } from './preferences'

let phone: Phone | undefined
afterEach(() => phone?.discard())

/**
 * Reads `phone` at the time of the call, so after a restart it looks at the new phone. A test must
 * have set `phone` first.
 */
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
  // A page in the same context shares the profile and so competes for the same storage.
  const second = await phone.context.newPage()
  await second.goto(phone.page.url())
  await second.getByText('应用已在另一个窗口中打开').waitFor()
  await phone.page.close()
  await second.getByRole('button', { name: '再试一次' }).click()
  await second.getByRole('tab', { name: '首页' }).waitFor()
})

test('reloads in quick succession find the storage free again', async () => {
  phone = await startPhone()
  // Waiting for the tab in each round shows that the application got the storage its predecessor
  // held a moment ago.
  for (let reload = 0; reload < 5; reload++) {
    await phone.page.reload()
    await tab('首页').waitFor()
  }
  expect(phone.errors).toEqual([])
})

test('a look that was chosen before is there from the first frame after a restart', async () => {
  phone = await startPhone()
  await tab('首页').waitFor()
  await setPreferences(phone.page, { themeTypeId: 1, fontSizeIndex: 1 })
  // `close` rather than `discard`, since the next start is given the same profile and must find
  // the preferences in it.
  await phone.close()
  phone = await startPhone({ profile: phone.profile })
  await tab('首页').waitFor()
  const look = await tab('首页').evaluate(element => ({
    label: getComputedStyle(element).fontSize,
    page: getComputedStyle(document.body).backgroundColor,
  }))
  expect(look).toEqual({ label: '14px', page: 'rgb(0, 0, 0)' })
  // Notes the inline background of the root element at `DOMContentLoaded`, so a colour set later
  // can't pass for an early one. An init script works only for pages loaded after it was added,
  // hence the reload.
  await phone.page.addInitScript(() => {
    addEventListener('DOMContentLoaded', () => {
      const { background } = document.documentElement.style
      document.documentElement.dataset.first = background
    })
  })
  await phone.page.reload()
  expect(await phone.page.locator('html').getAttribute('data-first')).toBe('rgb(0, 0, 0)')
})

// Each row gives a path and the reason to be shown; only the path goes into the title.
test.each([
  ['/creative-island/5/history/abc', 'The parameter "item_id" must be a whole number, but is "abc".'],
  ['/nowhere', 'no routes for location: /nowhere'],
])('started for the path %s, it shows the error and a way home', async (path, reason) => {
  phone = await startPhone()
  await launch(phone.page, path)
  await phone.page.getByText('Page Not Found').waitFor()
  await phone.page.getByText(reason).waitFor()
  await phone.page.getByRole('button', { name: 'Home' }).click()
  await tab('首页').waitFor()
})

test('a start that fails says why, and the next try can succeed', async () => {
  phone = await startPhone()
  await tab('首页').waitFor()
  // This file stays blocked to the end, while the worker is let through before the retry. The
  // start must therefore succeed without the configuration.
  await phone.context.route('**/configuration.json', route => route.abort())
  await phone.context.route('**/storage-worker*', route => route.abort())
  await phone.page.reload()
  await phone.page.getByText('启动失败').waitFor()
  await phone.page.getByText('存储组件加载失败').waitFor()
  await phone.context.unroute('**/storage-worker*')
  await phone.page.getByRole('button', { name: '再试一次' }).click()
  await tab('首页').waitFor()
})

test('a file that the network loses while the notes open takes no standing screen away', async () => {
  phone = await startPhone()
  const { page, context } = phone
  await tab('首页').waitFor()
  await context.route('**/districts-*', route => route.abort())
  // The wait begins before the reload, because an event that fires earlier would be missed. It is
  // awaited only afterwards, so the route is lifted once the request has really failed.
  const lost = page.waitForEvent('requestfailed', request => request.url().includes('districts-'))
  await page.reload()
  await lost
  await context.unroute('**/districts-*')
  const cast = page.getByRole('button', { name: /起\s+课/ })
  const again = page.getByRole('button', { name: '重试' })
  await page.getByRole('button', { name: '八字' }).tap()
  // Either outcome is fine: the notes open in spite of the lost file, or they offer another try.
  await cast.or(again).waitFor()
  // Older web views ask for the file again only after a new start.
  if (await again.isVisible()) await again.tap()
  await cast.tap()
  await tab('八字命盘').waitFor()
})
