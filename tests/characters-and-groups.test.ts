/** Characters and groups: made, asked and changed, as their user does it. */
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest'
import { launch, type Phone, startPhone } from './browser'
import { ask, button, idle, reopen, texts } from './conversations'
import { signIn } from './sign-in'
import type { Account } from './stand-ins/accounts'
import { startAiServer } from './stand-ins/ai-server'
import { standStill, swipe } from './touch'

const server = await startAiServer()
const rooms = server.kept<{ id: number; name: string; model: string; vendor: string }[]>('rooms', [])
let account: Account
let phone: Phone

beforeEach(async () => {
  account = server.accounts.add(`maker${server.accounts.all.length}`)
  phone = await startPhone({ configuration: { aiServerAddress: server.address } })
  await signIn(phone.page, server.accounts.signIn(account))
})
afterEach(() => phone.discard())
afterAll(() => server.stop())

test('a character keeps its model when it is renamed, also when that has left the list', async () => {
  const { page } = phone
  await launch(page, '/characters')
  await button(page, '创建角色').tap()
  await page.getByLabel('名称').fill('译者')
  await page.getByLabel('角色设定').fill('把我写的话译成英文。')
  await button(page, '更多选项').tap()
  await page.getByRole('button', { name: 'AI 模型' }).tap()
  await page.getByRole('button', { name: 'DeepSeek R1' }).tap()
  await page.getByRole('button', { name: 'AI 模型 DeepSeek R1' }).waitFor()
  await button(page, '确定').tap()
  await page.getByRole('button', { name: '译者' }).tap()
  await page.getByRole('heading', { name: '译者' }).waitFor()
  await ask(page, '说早')
  await idle(page)
  await expect.poll(() => texts(page)).toEqual(['说早', '早'])
  const made = rooms.find(({ name }) => name === '译者')!
  expect(made.model).toBe('deepseek-r1')

  const models = server.kept<{ id: string }[]>('models', [])
  const [gone] = models.splice(
    models.findIndex(({ id }) => id.endsWith('r1')),
    1,
  )
  await launch(page, `/room/${made.id}/setting`)
  await page.getByLabel('名称').fill('英译')
  await button(page, '保存').tap()
  await page.getByText('操作成功').waitFor()
  expect(made).toMatchObject({ name: '英译', model: 'deepseek-r1' })
  models.push(gone!)

  await launch(page, '/room/999/setting')
  await button(page, '重试').waitFor()
  expect(await button(page, '保存').count()).toBe(0)
  expect(phone.errors).toEqual([])
})

test('a character that the history opens answers with its own model, and begins anew as itself', async () => {
  const { page } = phone
  const [room_type, CreatedAt] = [2, new Date().toISOString()]
  const character = { id: 700, user_id: account.id, name: '译者', vendor: 'deepseek', model: 'deepseek-r1' }
  rooms.push({ ...character, room_type, CreatedAt, init_message: '要译什么？' } as (typeof rooms)[number])
  const llama = { id: 'ollama:llama3:8b', name: 'Llama', category: 'ollama', is_chat: true, is_image: false }
  server.kept<object[]>('models', []).push(llama)
  const asked = () => server.requests.findLast(({ path }) => path.endsWith('/completions'))!.body

  await launch(page, '/chat-anywhere')
  await page.getByRole('heading', { name: '聊一聊' }).getByRole('button').tap()
  await page.getByRole('button', { name: 'GPT-4o' }).tap()
  // So early that the character itself has not been read yet.
  server.fail({ kind: 'delay', path: '/v1/rooms/700', milliseconds: 2000 })
  await launch(page, '/room/700/chat')
  await ask(page, '说早')
  await expect.poll(() => texts(page)).toEqual(['说早', '早'])
  expect(asked()).toMatchObject({ model: 'deepseek-r1', n: 700 })

  await reopen(page, '说早')
  await ask(page, '说晚')
  await expect.poll(() => texts(page)).toEqual(['说早', '早', '说晚', '晚'])
  expect(asked()).toMatchObject({ model: 'deepseek-r1', n: 700 })
  expect(await page.getByRole('main').getByText('译者').count()).toBe(2)
  await idle(page)
  await button(page, '新对话').tap()
  await page.getByRole('heading', { name: '译者' }).waitFor()
  await page.getByText('要译什么？').waitFor()
  await page.getByRole('heading', { name: '译者' }).getByRole('button').tap()
  await page.getByRole('button', { name: 'Llama' }).tap()
  await ask(page, '说午')
  await expect.poll(() => texts(page)).toEqual(['说午', '午'])
  expect(asked()).toMatchObject({ model: 'llama3:8b', n: 700 })
  expect(phone.errors).toEqual([])
})

test('the list of characters stands where it was when one has been configured, or is deleted', async () => {
  const { page } = phone
  const fields = { user_id: account.id, vendor: 'openai', model: 'gpt-4o', CreatedAt: '2024-01-01T00:00:00Z' }
  for (let number = 1; number <= 30; number++)
    rooms.push({ ...fields, id: 800 + number, name: `第${number}位` } as (typeof rooms)[number])
  await launch(page, '/characters')
  const row = (name: string) => page.getByRole('button', { name })
  await row('第25位').scrollIntoViewIfNeeded()
  const before = await row('第25位').boundingBox()
  const action = (name: string, title: string) =>
    page
      .locator('.adm-swipe-action')
      .filter({ has: row(name) })
      .getByText(title)
  const choose = (name: string, title: string) => action(name, title).dispatchEvent('click')
  await choose('第25位', '配置')
  await page.getByLabel('名称').waitFor()
  server.fail({ kind: 'delay', path: '/v2/rooms', milliseconds: 500, times: 3 })
  await button(page, '返回').last().tap()
  await page.waitForTimeout(1000)
  expect(await row('第25位').boundingBox()).toEqual(before)
  const remove = async () => {
    await choose('第26位', '删除')
    await button(page, '确定').tap()
  }
  server.fail({ kind: 'status', status: 400, body: { error: '暂时不能删除' }, method: 'DELETE' })
  await remove()
  await page.getByText('暂时不能删除').waitFor()
  await remove()
  await row('第26位').waitFor({ state: 'detached' })
  expect(await row('第25位').boundingBox()).toEqual(before)

  // Whoever does not delete after all finds the row as it was.
  await swipe(row('第25位'), { x: -200 })
  await action('第25位', '删除').tap()
  await button(page, '取消').tap()
  await button(page, '取消').waitFor({ state: 'detached' })
  await page.waitForTimeout(1000)
  expect(await row('第25位').boundingBox()).toMatchObject({ x: before?.x })

  // While the list is read anew, after a chat with a copied template, a deletion is not passed over.
  await row('翻译').tap()
  await page.getByRole('heading', { name: '翻译' }).waitFor()
  server.healAll()
  server.fail({ kind: 'delay', path: '/v2/rooms', milliseconds: 15_000 })
  await button(page, '返回').last().tap()
  await choose('第27位', '删除')
  await button(page, '确定').tap()
  await expect.poll(() => rooms.some(({ name }) => name === '第27位'), { timeout: 10_000 }).toBe(false)
  expect(phone.errors).toEqual([])
})

test('the members of a group answer one after the other, and a question whose answer was lost is not repeated', async () => {
  const { page } = phone
  server.kept<number[]>('group-speeds', []).splice(0, 3, 0, 8000, 12_000)
  await launch(page, '/group-chat-create')
  for (const name of ['GPT-4o', 'DeepSeek R1', 'DALL·E']) await page.getByRole('checkbox', { name }).tap()
  await button(page, '确定').tap()
  await page.getByText('操作成功').waitFor()
  await launch(page, '/characters')
  await page.getByRole('button', { name: 'G、D、D' }).tap()
  await page.getByText('小提示').waitFor()

  await ask(page, '谁对？')
  await expect.poll(() => page.getByText('正在思考中').count()).toBe(2)
  expect(await texts(page)).toHaveLength(2)
  await idle(page)
  await expect.poll(async () => (await texts(page)).length).toBe(4)

  server.kept<number[]>('group-speeds', []).splice(0, 3, 0, 0, 0)
  server.fail({ kind: 'lose', status: 502, method: 'POST', path: '/chat' })
  await ask(page, '再问')
  await expect.poll(async () => (await texts(page)).slice(4, 5)).toEqual(['再问'])
  await expect.poll(async () => (await texts(page)).length).toBe(8)
  expect(account.uses).toHaveLength(2)
  expect(phone.errors).toEqual([])
})

test('a question stands in its group at once, and goes to whoever has joined since the last one', async () => {
  const { page } = phone
  server.kept<number[]>('group-speeds', []).splice(0, 3, 0, 0, 0)
  await launch(page, '/group-chat-create')
  await page.getByRole('checkbox', { name: 'GPT-4o' }).tap()
  await button(page, '确定').tap()
  await page.getByText('操作成功').waitFor()
  await launch(page, `/group-chat/${rooms.at(-1)!.id}/chat`)
  await page.getByText('小提示').waitFor()
  server.fail({ kind: 'delay', method: 'POST', path: '/chat', milliseconds: 3000 })
  await ask(page, '谁在？')
  await expect.poll(() => texts(page), { timeout: 2500 }).toEqual(['谁在？'])
  await expect.poll(async () => (await texts(page)).length).toBe(2)
  await idle(page)

  await button(page, '更多').tap()
  await page.getByRole('menuitem', { name: '设置' }).tap()
  await page.getByRole('button', { name: '成员' }).tap()
  await page.getByRole('checkbox', { name: 'DeepSeek R1' }).tap()
  await standStill(page)
  await page.mouse.click(195, 60)
  await button(page, '保存').tap()
  await page.getByText('操作成功').waitFor()
  await button(page, '返回').last().tap()
  await standStill(page)
  await ask(page, '还有谁？')
  await expect.poll(async () => (await texts(page)).length).toBe(5)
  for (const name of ['GPT-4o', 'DeepSeek R1']) await page.getByText(name, { exact: true }).last().waitFor()
  expect(phone.errors).toEqual([])
})
