/** A day between clients: the network comes and goes, a newcomer signs in late, a chart is opened from a message. */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { launch, type Phone, startPhone } from './browser'
import { signIn, signInByHand } from './sign-in'
import { SECRETS } from './stand-ins/account-routes'
import { type AiServer, startAiServer } from './stand-ins/ai-server'
import { type NotesServer, startNotesServer } from './stand-ins/notes-server'

let server: NotesServer
let ai: AiServer
let phone: Phone
beforeEach(async () => {
  server = await startNotesServer(SECRETS)
  ai = await startAiServer({ accounts: server.accounts })
  const configuration = { ...SECRETS, notesServerAddress: server.address, aiServerAddress: ai.address }
  phone = await startPhone({ configuration })
})
afterEach(async () => {
  await phone.discard()
  await Promise.all([server.stop(), ai.stop()])
})

const button = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true }).last()
const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true }).last()
const message = (text: string | RegExp) => phone.page.getByText(text).last()
const titles = (user: string) => server.account(user).notes.map(note => note.Title)

async function write(label: string, content: string): Promise<void> {
  await tab('批注').tap()
  await button(label).tap()
  await phone.page.getByRole('textbox', { name: label }).waitFor()
  await phone.page.keyboard.insertText(content)
}

async function castLiuRen(title: string): Promise<void> {
  await phone.page.getByLabel('占事：').fill(title)
  await phone.page.getByRole('button', { name: /起\s+课/ }).tap()
  await message('已存到本机，联网后自动上传').waitFor()
  await button('返回').tap()
  await message('已存到本机，联网后自动上传').waitFor({ state: 'detached' })
}

async function openAccount(): Promise<void> {
  await tab('我的').tap()
  await message('瓴枢号：').tap()
  await message('退出登录').waitFor()
}

describe('signed in', () => {
  beforeEach(async () => {
    await signIn(phone.page, server.signIn('user'))
    // Without a network only those pages open that have been open before.
    await openAccount()
    await button('返回').tap()
    await tab('首页').tap()
    await button('六壬').tap()
    await phone.page.getByRole('button', { name: /起\s+课/ }).tap()
    await tab('批注').waitFor()
    await button('返回').tap()
    await phone.page.getByRole('button', { name: '不保存', expanded: false }).tap()
    await phone.page.getByRole('radio', { name: '我的记录' }).tap()
    await phone.context.setOffline(true)
  })

  test('three things kept without a network arrive once, without a tap, when it is back', async () => {
    for (const title of ['求财', '行人']) await castLiuRen(title)
    await phone.page.getByLabel('占事：').fill('失物')
    await phone.page.getByRole('button', { name: /起\s+课/ }).tap()
    await write('解盘断语', '在东')
    await button('保存').tap()
    await message('已存到本机，联网后自动上传').waitFor()
    await message('未保存').waitFor()
    await phone.context.setOffline(false)
    await expect.poll(() => titles('user').sort()).toEqual(['失物', '求财', '行人'].sort())
    // The open chart learns of it.
    await message('未保存').waitFor({ state: 'detached' })
    await phone.page.waitForTimeout(4000)
    expect(titles('user')).toHaveLength(3)
    expect(server.account('user').notes.find(note => note.Title === '失物')).toMatchObject({
      PaipanAnswer: '在东',
    })
    expect(phone.errors).toEqual([])
  })

  test('a sign-out without a network names what would be lost; with one it loses nothing', async () => {
    await castLiuRen('求财')
    await openAccount()
    await message('退出登录').tap()
    await message('服务器没有回应，还有 1 条记录没有上传').waitFor()
    await button('取消').tap()
    // A network that this device takes for none: only the sign-out itself can send.
    await phone.page.evaluate(() =>
      addEventListener('online', event => event.stopImmediatePropagation(), true),
    )
    await phone.context.setOffline(false)
    await message('退出登录').tap()
    await message('确定要退出登录吗？').waitFor()
    expect(await phone.page.getByText('没有上传').count()).toBe(0)
    await button('确定').tap()
    await button('登录 / 注册').waitFor()
    expect(titles('user')).toEqual(['求财'])
  })
})

async function signInAsNewcomer(): Promise<void> {
  server.accounts.add('new@tamso.example', 'secret1')
  await signInByHand(phone.page, 'new@tamso.example')
}

async function writeSignedOut(): Promise<void> {
  await button('八字').tap()
  await phone.page.getByRole('button', { name: /起\s*课/ }).tap()
  await write('解盘断语', '身强')
  await button('保存').tap()
  await message('我知道了').tap()
}

test('a newcomer who saves is led to the sign-in, and back to the chart with its text', async () => {
  await writeSignedOut()
  await signInAsNewcomer()
  await message('请选择要保存到的分组').waitFor()
  expect(await button('解盘断语').innerText()).toBe('身强')
  await button('分组').tap()
  await phone.page.getByRole('option', { name: '我的记录' }).tap()
  await expect.poll(() => server.account('new@tamso.example').notes).toMatchObject([{ PaipanAnswer: '身强' }])
  await message('未保存').waitFor({ state: 'detached' })
  expect(phone.errors).toEqual([])
})

test('a newcomer who comes with WeChat, and is asked for a phone number, finds the chart with its text, too', async () => {
  await phone.page.addInitScript(() => {
    let answer: (answer: object) => void
    const wechat = {
      register: async () => true,
      isInstalled: async () => true,
      async sendAuth(_scope: string, state: string) {
        setTimeout(() => answer({ kind: 'auth', errCode: 0, code: 'new', state }))
        return true
      },
      subscribe(listener: typeof answer) {
        answer = listener
        return () => undefined
      },
    }
    Object.assign(window, { phoneShell: { wechat } })
  })
  await phone.context.route('**/v1/auth/sign-in-wechat/', async route => {
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), need_bind_phone: true } })
  })
  await phone.page.reload()
  await writeSignedOut()
  await phone.page.getByLabel('已阅读并同意').tap()
  await button('微信').tap()
  await button('直接登录').tap()
  await phone.page.getByPlaceholder('输入您的手机号').waitFor()
  await button('返回').tap()
  await button('解盘断语').waitFor()
  expect(await button('解盘断语').innerText()).toBe('身强')
})

test('a quick note that was saved after the sign-in is left without a question', async () => {
  const note = encodeURIComponent(JSON.stringify({ PaipanType: 999, Title: '原文' }))
  await launch(phone.page, `/paipanview?note_json=${note}`)
  await button('编辑').tap()
  await phone.page.keyboard.insertText('和新句')
  await button('保存').tap()
  await message('我知道了').tap()
  await signInAsNewcomer()
  await message('信息更新成功').waitFor()
  expect(titles('new@tamso.example')).toEqual(['原文和新句'])
  await button('返回').tap()
  await tab('首页').waitFor()
})

describe("the phone's back on a chart that a link has opened", () => {
  const chart = encodeURIComponent(JSON.stringify({ PaipanType: 10, PaipanTypeDate: [1990, 5, 15, 0, 30] }))
  beforeEach(async () => {
    await launch(phone.page, `/paipanview?note_json=${chart}`)
    await tab('批注').waitFor()
  })

  test('leaves the application when nothing was typed', async () => {
    await phone.page.goBack()
    expect(phone.page.url()).toBe('about:blank')
  })

  test('asks before a typed text is lost', async () => {
    await write('解盘断语', '身强')
    for (const answer of ['先去保存排盘', '确定不保存']) {
      await phone.page.evaluate(() => history.back())
      await message('批注未保存').waitFor()
      await button(answer).tap()
      await message('批注未保存').waitFor({ state: 'detached' })
    }
    await tab('首页').waitFor()
    await phone.page.waitForTimeout(500)
    await phone.page.goBack()
    expect(phone.page.url()).toBe('about:blank')
  })
})
