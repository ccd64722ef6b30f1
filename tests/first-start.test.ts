/** The first visit on a poor network, and with a web view that is too old. */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'

let phone: Phone
beforeEach(async () => {
  phone = await startPhone()
})
afterEach(() => phone.discard())

const home = () => phone.page.getByRole('tab', { name: '首页' })
const another = () => phone.page.getByRole('button', { name: /重试/ })

/** Starts while the network loses the first file of that name, or all. */
async function startWithout(file: string, isLostForGood = false): Promise<void> {
  let losses = 0
  await phone.context.route(file, route => {
    losses += 1
    return losses === 1 || isLostForGood ? route.abort() : route.continue()
  })
  await phone.page.reload()
  await expect.poll(() => losses).toBeGreaterThan(0)
}

test.each([
  ['the first script', '**/assets/index-*.js'],
  ['the application', '**/assets/application-*.js'],
  ['the first screen', '**/assets/index-page-*.js'],
  ['a style sheet', '**/assets/application-*.css'],
])('a start that loses %s is whole, or whole after a tap', async (_, file) => {
  await startWithout(file)
  await home().or(another()).first().waitFor()
  if (await another().isVisible()) await another().tap()
  await home().waitFor()
  const rules = await phone.page.evaluate(() =>
    [...document.styleSheets].map(({ cssRules }) => cssRules.length),
  )
  expect(Math.min(...rules)).toBeGreaterThan(0)
})

test('a first visit that loses the configuration once asks for it again', async () => {
  await phone.page.evaluate(() => localStorage.clear())
  await startWithout('**/configuration.json')
  await home().waitFor()
  expect(await phone.page.evaluate(() => localStorage.getItem('configuration'))).toContain(
    'notesServerAddress',
  )
})

test.each(['**/assets/application-*.js', '**/assets/application-*.css'])(
  'without %s it says what to do',
  async file => {
    await startWithout(file, true)
    await phone.page.getByText('请检查网络').waitFor()
  },
)

test('a first visit whose files are long in coming says that it is loading', async () => {
  const loading = phone.page.getByText('加载中…')
  const styles = '**/assets/*.css'
  // They wait until nobody intercepts them any more.
  await phone.context.route(styles, () => undefined)
  await phone.page.reload({ waitUntil: 'commit' })
  await loading.waitFor()
  await phone.context.unroute(styles)
  await home().waitFor()
  expect(await loading.isVisible()).toBe(false)
})

test('over plain http it says which address it needs', async () => {
  const { context, page } = phone
  const application = page.url()
  // This machine's own addresses count as safe without HTTPS.
  await context.route('http://tamso.example/**', async route => {
    const { pathname } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: new URL(pathname, application).href }) })
  })
  await page.goto('http://tamso.example/')
  await page.getByText('请用 https:// 开头的地址打开瓴枢').waitFor()
})

test('a web view that is too old says what to do', async () => {
  await phone.page.addInitScript(() => {
    CSS.supports = () => false
  })
  await phone.page.reload()
  await phone.page.getByText('版本过旧，瓴枢无法运行。请在应用商店更新').waitFor()
  expect(await home().isVisible()).toBe(false)
})
