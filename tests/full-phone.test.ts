/**
 * What stays on a phone: all notes when it is full or when its browser clears the site's data, and nothing of a user who
 * has signed out.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { clearSiteData } from './clear-site-data'
import { signInByHand, signOut } from './sign-in'
import { SECRETS } from './stand-ins/account-routes'
import { type NotesServer, startNotesServer } from './stand-ins/notes-server'

const NAME = 'first@tamso.example'

let server: NotesServer
let phone: Phone
beforeEach(async () => {
  server = await startNotesServer(SECRETS)
  server.accounts.add(NAME, 'secret1')
  server.addNote(NAME, { Title: '何时嫁娶', PaipanType: 999, CreatedTime: '2024-05-01T08:05:00.123' })
  await start()
})
afterEach(async () => {
  await phone.discard()
  await server.stop()
})

async function start(profile?: string): Promise<void> {
  phone = await startPhone({
    profile,
    configuration: { ...SECRETS, notesServerAddress: server.address },
    hasOwnBrowser: true,
  })
}

const button = (name: string) => phone.page.getByRole('button', { name, exact: true })
const tab = (name: string) => phone.page.getByRole('tab', { name })
const message = (text: string) => phone.page.getByText(text).last()

async function signIn(): Promise<void> {
  await tab('我的').tap()
  await button('登录 / 注册').tap()
  await signInByHand(phone.page, NAME)
  await tab('记录').tap()
  await message('何时嫁娶').waitFor()
}

/** Leaves room for one byte. */
async function fillStorage(): Promise<void> {
  const session = await phone.context.newCDPSession(phone.page)
  const { origin } = new URL(phone.page.url())
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 })
}

/** Which of these texts stand in the files that the browser keeps for the application. */
function found(texts: readonly string[]): string[] {
  const folder = join(phone.profile, 'Default', 'File System')
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(entry => entry.isFile())
  const contents = files.map(file => readFileSync(join(file.parentPath, file.name)))
  return texts.filter(text => contents.some(content => content.includes(text)))
}

test('nothing of a user who has signed out can be read in the files', async () => {
  await signIn()
  const [token] = server.accounts.find(NAME)!.tokens
  const secrets = ['何时嫁娶', token, NAME]
  await expect.poll(() => found(secrets)).toEqual(secrets)
  await signOut(phone.page)
  await expect.poll(() => found(secrets)).toEqual([])
  expect(phone.errors).toEqual([])
})

test('a full phone starts, shows its notes, and lets its user go', async () => {
  await signIn()
  await fillStorage()
  await phone.page.reload()
  const newFile = phone.page.evaluate(async () => {
    const root = await navigator.storage.getDirectory()
    await root.getFileHandle('new', { create: true })
  })
  await expect(newFile).rejects.toThrow('quota')
  await tab('记录').tap()
  await message('何时嫁娶').waitFor()
  await signOut(phone.page)
  await phone.page.reload()
  await tab('我的').tap()
  await button('登录 / 注册').waitFor()
  await expect.poll(() => found(['何时嫁娶', NAME])).toEqual([])
})

test('site data that are cleared while the application is open take neither notes nor user away', async () => {
  await signIn()
  await clearSiteData(phone.page)
  // The user comes back from the browser's settings.
  await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await message('本机数据刚被清除。记录和设置已重新存好').waitFor()
  await phone.close()
  server.fail({ kind: 'refuse', times: 1000 })
  await start(phone.profile)
  await tab('记录').tap()
  await message('何时嫁娶').waitFor()
  await tab('我的').tap()
  await message('瓴枢号：').waitFor()
})

test('a phone that is full at the very first start says so', async () => {
  const { page } = phone
  const address = page.url()
  // A page without the application, which would hold its files.
  await page.goto(new URL('configuration.json', address).href)
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory()
    for await (const name of root.keys()) await root.removeEntry(name, { recursive: true })
  })
  await fillStorage()
  await page.goto(address)
  await message('手机存储空间已满').waitFor()
})
