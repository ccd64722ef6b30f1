/** The notes tab of a signed-in user: a long list, its search, deleting, notebooks, and a server that comes and goes. */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { signIn } from './sign-in'
import { type NotesServer, startNotesServer } from './stand-ins/notes-server'
import { swipe } from './touch'

let server: NotesServer
let phone: Phone
beforeEach(async () => {
  server = await startNotesServer({ notebooks: ['家人', '客户'] })
})
afterEach(async () => {
  await phone.discard()
  await server.stop()
})

const TYPES = [10, 0, 45, 30, 999]

async function openList(count: number): Promise<void> {
  const { notebooks } = server.account('user')
  for (let number = 1; number <= count; number++) {
    server.addNote('user', {
      Title: `问题${number}。`,
      NotebookId: notebooks[number % 2].NotebookId,
      PaipanType: TYPES[number % TYPES.length],
      PaipanTypeDate: [2024, 1 + (number % 12), 1 + (number % 28), number % 24, 0],
      PaipanTypeBaoshu: 123412,
      CreatedTime: new Date(1.7e12 + number * 60_000).toISOString().slice(0, -1),
    })
  }
  phone = await startPhone({ configuration: { notesServerAddress: server.address } })
  await signIn(phone.page, server.signIn('user'))
  await phone.page.getByRole('tab', { name: '记录' }).tap()
  if (count > 0) await line(`问题${count}。`).waitFor()
}

const line = (title: string) => phone.page.getByRole('button', { name: title })
const button = (name: string) => phone.page.getByRole('button', { name, exact: true })
const shown = () => phone.page.locator('[data-row]:visible')
const stored = () => server.account('user').notes.filter(note => !note.IsDeleted)

async function swipeAway(title: string): Promise<void> {
  await swipe(line(title), { x: -150 })
}

async function pullDown(): Promise<void> {
  await swipe(phone.page, { y: 400 }, { at: { x: 200, y: 200 } })
}

test('of 2,000 notes only those near the screen are drawn; searches and filters find the others', async () => {
  await openList(2000)
  const { page } = phone
  expect(await shown().count()).toBeLessThan(30)
  const scroller = shown().first().locator('xpath=ancestor::*[contains(@class, "scroller")]')
  await scroller.evaluate(element => element.scrollTo(0, element.scrollHeight))
  await line('问题1。').waitFor()
  expect(await shown().count()).toBeLessThan(30)
  const depth = await scroller.evaluate(element => element.scrollTop)

  await page.getByRole('searchbox').fill('问题77')
  await page.keyboard.press('Enter')
  await expect.poll(() => shown().count()).toBe(11)
  await button('八字').tap()
  await expect.poll(() => shown().count()).toBe(2)
  await button('筛选').tap()
  await button('客户').tap()
  await expect.poll(() => shown().count()).toBe(1)
  await line('问题775。').waitFor()
  // The chips take the filters away again, and an emptied field the text.
  const field = page.locator('form')
  await field.getByRole('button', { name: '客户' }).tap()
  await field.getByRole('button', { name: '八字' }).tap()
  await page.getByRole('searchbox').fill('')
  await line('问题1。').waitFor()
  expect(await scroller.evaluate(element => element.scrollTop)).toBe(depth)
  expect(phone.errors).toEqual([])
})

test('a note leaves only when the server has deleted it, and the second touch says so', async () => {
  await openList(4)
  const { page } = phone
  server.fail({ kind: 'refuse', path: 'deleteTrash', times: 3 })
  await swipeAway('问题3。')
  await button('删除').tap()
  await button('确认删除').tap()
  await page.getByText('删除失败！').waitFor()
  await expect.poll(() => button('确认删除').count()).toBe(0)
  expect(stored()).toHaveLength(4)
  server.healAll()

  await swipeAway('问题3。')
  await button('删除').tap()
  await line('问题2。').tap()
  await button('确认删除').waitFor({ state: 'detached' })
  await button('返回').tap()
  await swipeAway('问题3。')
  await button('删除').tap()
  await button('确认删除').tap()
  await line('问题3。').waitFor({ state: 'detached' })
  expect(stored().map(note => note.Title)).toEqual(['问题1。', '问题2。', '问题4。'])
  expect(await shown().count()).toBe(3)
  expect(phone.errors).toEqual([])
})

test('notebooks are added, renamed and deleted with their notes', async () => {
  await openList(4)
  const { page } = phone
  const name = page.getByRole('textbox')
  await button('筛选').tap()
  await button('管理').tap()
  await button('新建分组').tap()
  await name.fill('  ')
  await button('确定').tap()
  await button('新建分组').tap()
  await name.fill('学生')
  await page.keyboard.press('Enter')
  await page.getByText('添加分组完成！').waitFor()
  await button('学生').tap()
  await name.fill('学员')
  await button('确定').tap()
  await page.getByText('修改分组名称完成！').waitFor()
  await button('学员').waitFor()

  server.fail({ kind: 'refuse', path: 'addNotebook', times: 3 })
  await button('新建分组').tap()
  await name.fill('别的')
  await button('确定').tap()
  await page.getByText('添加分组失败！').waitFor()
  await name.waitFor({ state: 'detached' })

  await swipeAway('家人')
  await button('删除').tap()
  await button('确认删除').tap()
  await page.getByText('组内记录都会删除，请谨慎！').waitFor()
  await button('确定').tap()
  await button('家人').waitFor({ state: 'detached' })
  const { notebooks } = server.account('user')
  expect(notebooks.filter(book => !book.IsDeleted).map(book => book.Title)).toEqual(['客户', '学员'])
  await button('返回').tap()
  await line('问题4。').waitFor({ state: 'detached' })
  expect(await shown().count()).toBe(2)
  expect(phone.errors).toEqual([])
})

test('the filter by a notebook goes with the notebook, even with the last one', async () => {
  await openList(4)
  await button('筛选').tap()
  await button('客户').tap()
  await expect.poll(() => shown().count()).toBe(2)
  for (const notebook of server.account('user').notebooks) notebook.IsDeleted = true
  await pullDown()
  await expect.poll(() => shown().count()).toBe(4)
})

test('without the server the list says so, keeps what is written, and sends it when the server is back', async () => {
  await openList(0)
  const { page } = phone
  await page.getByText('没有记录，赶快创建吧').waitFor()
  await server.stop()
  await pullDown()
  await page.getByText('加载失败: 无法连接服务器').waitFor()

  await page.getByRole('tab', { name: '首页' }).tap()
  await button('八字').tap()
  await page.getByLabel('姓名：').fill('王小明')
  await button('不保存').tap()
  await page.getByRole('radio', { name: '客户' }).tap()
  await page.getByRole('button', { name: /起\s+课/ }).tap()
  const kept = page.getByText('已存到本机，联网后自动上传')
  await kept.waitFor()
  await kept.waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: '批注' }).tap()
  await button('解盘断语').tap()
  await page.keyboard.insertText('身旺')
  await button('保存').tap()
  await kept.waitFor()
  // Nothing would be lost, so nothing is asked.
  await button('返回').tap()
  await page.getByRole('tab', { name: '记录' }).tap()
  await line('王小明').getByLabel('未同步').waitFor()

  await server.start()
  server.addNote('user', { Title: '另一台手机', PaipanType: 999, CreatedTime: '2024-05-01T08:00:00.000' })
  await pullDown()
  await line('另一台手机').waitFor()
  await page.getByLabel('未同步').waitFor({ state: 'detached' })
  expect(stored().map(note => [note.PaipanType, note.PaipanAnswer ?? ''])).toEqual([
    [999, ''],
    [10, '身旺'],
  ])
})

test('what another device has written comes into the field that is open meanwhile', async () => {
  await openList(3)
  const { page } = phone
  await line('问题3。').tap()
  await button('解盘断语').tap()
  await page.keyboard.insertText('吉')
  const note = stored().find(({ Title }) => Title === '问题3。')!
  Object.assign(note, { PaipanFeedback: '应验', Usn: ++server.account('user').Usn })
  server.fail({ kind: 'delay', path: 'updateNote', milliseconds: 3000 })
  await button('保存').tap()
  await button('后续反馈').tap()
  const field = page.getByRole('textbox', { name: '后续反馈' })
  await expect.poll(() => field.inputValue()).toBe('应验')
  await page.keyboard.insertText('，三日内')
  await button('保存').tap()
  await expect.poll(() => note).toMatchObject({ PaipanAnswer: '吉', PaipanFeedback: '应验，三日内' })
})
