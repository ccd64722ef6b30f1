/** Questions and their answers on the plain chat page, in a browser whose application may end at any moment. */
import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { signIn } from './sign-in'
import type { Account } from './stand-ins/accounts'
import { PRICE } from './stand-ins/ai/chat'
import { startAiServer } from './stand-ins/ai-server'

const server = await startAiServer()
const phones = new Set<Phone>()
let account: Account

beforeEach(() => {
  account = server.accounts.add(`reader${server.accounts.all.length}`)
})
afterEach(async () => {
  server.healAll()
  await Promise.all([...phones].map(phone => phone.discard()))
  phones.clear()
})
afterAll(() => server.stop())

async function start(profile?: string): Promise<Phone> {
  const configuration = { aiServerAddress: server.address }
  const phone = await startPhone({ configuration, ...(profile ? { profile } : {}) })
  phones.add(phone)
  return phone
}

/** Opens the page as the address that starts the application. */
async function openChat(page: Page, chatId?: string | null): Promise<void> {
  await page.evaluate(id => {
    location.hash = id ? `/chat-anywhere?chat_id=${id}` : '/chat-anywhere'
  }, chatId)
  await page.reload()
  await page.getByLabel('问题').waitFor()
}

async function ask(page: Page, question: string): Promise<void> {
  await page.getByLabel('问题').fill(question)
  await page.getByRole('button', { name: '发送', exact: true }).tap()
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const chatIdOf = (page: Page) => page.getByLabel('对话').getAttribute('data-chat-id')
const idle = (page: Page) => button(page, '发送').waitFor()
const texts = (page: Page) =>
  page
    .locator('li[data-role=sender], li[data-role=receiver]')
    .evaluateAll(items => items.map(item => item.firstChild?.textContent ?? ''))

test.each([
  { transport: 'server-sent events', support_websocket: false },
  { transport: 'a socket', support_websocket: true },
])('nothing is lost, doubled or paid twice over $transport', async ({ support_websocket }) => {
  server.capabilities = { ...server.capabilities, support_websocket }
  let phone = await start()
  let { page } = phone
  await signIn(page, server.accounts.signIn(account))
  await openChat(page)
  const expected: string[] = []
  const expectTexts = async (...more: string[]) => {
    expected.push(...more)
    await expect.poll(() => texts(page)).toEqual(expected)
    await idle(page)
  }

  await ask(page, '说一二三四五六七八')
  await expectTexts('说一二三四五六七八', '一二三四五六七八')
  const chatId = await chatIdOf(page)
  expect(chatId).toMatch(/^\d{18,}$/)
  await phone.close()
  phone = await start(phone.profile)
  page = phone.page
  await openChat(page, chatId)
  await expectTexts()

  server.fail({ kind: 'lose', path: 'completions', pieces: 1 })
  await ask(page, '说断了的一二三四五六')
  await expectTexts('说断了的一二三四五六', '断了的一二三')
  await page.getByText('网络异常').first().waitFor()

  server.fail({ kind: 'hang', path: 'completions', pieces: 1 })
  await ask(page, '说停下来一二三四五六')
  await expect.poll(async () => (await texts(page)).at(-1)).toBe('停下来一二三')
  await button(page, '停止').tap()
  await expectTexts('说停下来一二三四五六', '停下来一二三')

  server.fail({ kind: 'hang', path: 'completions', pieces: 1 })
  await ask(page, '说突然结束一二三四五六')
  await expect.poll(async () => (await texts(page)).at(-1)).toBe('突然结束一二')
  // By then the text has been stored.
  await page.waitForTimeout(2500)
  await phone.kill()
  phone = await start(phone.profile)
  page = phone.page
  await openChat(page, chatId)
  expected.push('说突然结束一二三四五六')
  await expect.poll(async () => (await texts(page)).length).toBe(expected.length + 1)
  expect((await texts(page)).at(-1)).toMatch(/^突然结束一二/)
  expected.push((await texts(page)).at(-1)!)
  expect(account.uses).toHaveLength(4)

  const { credits } = account
  for (const entry of credits) entry.rest = 0
  await ask(page, '说再来')
  expected.push('说再来')
  await expect.poll(() => texts(page)).toEqual(expected)
  // The way to new credits is offered.
  await button(page, '取消').tap()
  await idle(page)
  expect(account.uses).toHaveLength(4)
  credits[0].rest = 2 * PRICE
  await button(page, '重新发送').tap()
  await expectTexts('再来')

  server.fail({ kind: 'hang', path: 'completions', pieces: 0 })
  await ask(page, '说无声')
  await expect.poll(() => account.uses.length).toBe(6)
  await button(page, '停止').tap()
  await expectTexts('说无声')
  expect(account.uses).toHaveLength(6)
})

test('two conversations answer at once; two phones go on with one', async () => {
  server.capabilities = { ...server.capabilities, support_websocket: true }
  const phone = await start()
  const { page } = phone
  await signIn(page, server.accounts.signIn(account))
  await openChat(page)
  server.fail({ kind: 'delay', path: 'completions', milliseconds: 400, times: 2 })
  await ask(page, `说${'甲'.repeat(40)}`)
  await expect.poll(async () => (await texts(page)).at(-1)).toMatch(/^甲+$/)
  const first = await chatIdOf(page)
  await button(page, '新对话').tap()
  await expect.poll(() => texts(page)).toEqual([])
  await ask(page, `说${'乙'.repeat(40)}`)
  await expect.poll(() => texts(page)).toEqual([`说${'乙'.repeat(40)}`, '乙'.repeat(40)])
  expect(await chatIdOf(page)).not.toBe(first)

  const other = await start()
  await signIn(other.page, server.accounts.signIn(account))
  await openChat(other.page, first)
  const begun = [`说${'甲'.repeat(40)}`, '甲'.repeat(40)]
  await expect.poll(() => texts(other.page)).toEqual(begun)
  await ask(other.page, '说丙')
  await expect.poll(() => texts(other.page)).toEqual([...begun, '说丙', '丙'])
  await openChat(page, first)
  await expect.poll(() => texts(page)).toEqual([...begun, '说丙', '丙'])
  expect(server.requests.findLast(({ method }) => method === 'SOCKET')?.body).toMatchObject({
    history_id: BigInt(first!),
  })
  expect(account.uses).toHaveLength(3)
  expect([...phone.errors, ...other.errors]).toEqual([])
})
