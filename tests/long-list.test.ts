/** A list that grows page by page, under a finger. */
import { afterAll, afterEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { serveTestPage } from './test-page'
import { swipe } from './touch'

const served = await serveTestPage('long-list')
let phone: Phone
afterEach(() => phone.discard())
afterAll(() => served.close())

test('the end of the list brings the next page, a failed one another try, and pulling down starts anew', async () => {
  phone = await startPhone()
  const { page } = phone
  await page.goto(served.address)
  const entry = (name: string) => page.getByText(name, { exact: true })
  const asked = () => page.evaluate(() => window.asked)
  await entry('卦 20').scrollIntoViewIfNeeded()
  await entry('卦 40').scrollIntoViewIfNeeded()
  await page.getByText('请求超时，请重试').waitFor()
  expect(await entry('卦 1').count()).toBe(1)
  await page.evaluate(() => {
    window.failing = undefined
  })
  await page.getByRole('button', { name: '重试' }).tap()
  await entry('卦 60').scrollIntoViewIfNeeded()
  await entry('卦 80').scrollIntoViewIfNeeded()
  await entry('~ 没有更多了 ~').waitFor()
  expect(await asked()).toEqual(['卦1', '卦2', '卦3', '卦3', '卦4'])

  await entry('卦 1').scrollIntoViewIfNeeded()
  await swipe(page, { y: 300 }, { at: { x: 200, y: 200 } })
  await entry('卦 80').waitFor({ state: 'detached' })
  expect((await asked())[5]).toBe('卦1 anew')

  // A slow answer to an older question does not come in.
  const search = page.getByLabel('搜索')
  await search.fill('慢')
  await search.fill('快')
  await entry('快 1').waitFor()
  await page.waitForTimeout(600)
  expect(await entry('慢 1').count()).toBe(0)
  expect(phone.errors).toEqual([])
})
