/** The road of every day: a birth is entered, its chart read, annotated and filed, and found again tomorrow. */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { setPreferences } from './preferences'
import { signIn } from './sign-in'
import { type NotesServer, startNotesServer } from './stand-ins/notes-server'
import { swipe } from './touch'

let server: NotesServer
let phone: Phone
beforeEach(async () => {
  server = await startNotesServer({ notebooks: ['家人', '客户'] })
  phone = await startPhone({ configuration: { notesServerAddress: server.address } })
})
afterEach(async () => {
  await phone.discard()
  await server.stop()
})

const button = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true }).last()
const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true }).last()
const text = (content: string | RegExp) => phone.page.getByText(content).last()
const moment = () => button(/^\d+(-\d\d-\d\d|年.+) +\d\d:\d\d$/)
const line = (title: string) => phone.page.getByRole('button', { name: title })
const stored = () => server.account('user').notes

async function restart(): Promise<void> {
  await phone.close()
  phone = await startPhone({
    profile: phone.profile,
    configuration: { notesServerAddress: server.address },
  })
}

/** Taps a row of a wheel beside the one in the middle, and waits until it has come there. */
async function turn(wheel: string, row: string): Promise<void> {
  const column = phone.page.getByRole('spinbutton', { name: wheel, exact: true })
  await column.getByText(row, { exact: true }).first().tap()
  await expect.poll(() => column.getAttribute('aria-valuetext')).toBe(row)
}

async function enterDigits(digits: string): Promise<void> {
  await button('八字').tap()
  await moment().tap()
  await phone.page.getByLabel('年月日时分').fill(digits)
}

async function confirm(): Promise<void> {
  await button('确定').tap()
  await button('确定').waitFor({ state: 'detached' })
}

async function fileUnder(notebook: string): Promise<void> {
  await button('不保存').tap()
  await phone.page.getByRole('radio', { name: notebook }).tap()
}

async function cast(): Promise<void> {
  await button(/起\s+课/).tap()
  await tab('八字命盘').waitFor()
}

/** The natal pillars of the open board. */
async function pillars(): Promise<string> {
  const row = async (label: string) =>
    (await phone.page.locator(`[data-row=${label}]`).innerText()).split(/\s+/).slice(1, 5)
  const branches = await row('地支')
  return (await row('天干')).map((stem, place) => stem + branches[place]).join(' ')
}

/** The pillars in a line of the notes list, which are those of the chart. */
const listedPillars = async (title: string) =>
  (await line(title).innerText()).replaceAll(/\s/g, '').slice(0, 8)

async function write(label: string, content: string): Promise<void> {
  await tab('批注').tap()
  await button(label).tap()
  await phone.page.getByRole('textbox', { name: label }).waitFor()
  await phone.page.keyboard.insertText(content)
  await button('保存').tap()
  await phone.page.getByRole('textbox', { name: label }).waitFor({ state: 'detached' })
}

/** Refreshes the notes list, and tells how many of its notes the server does not have. */
async function pullDown(): Promise<number> {
  await swipe(phone.page, { y: 400 }, { at: { x: 200, y: 250 } })
  return phone.page.getByLabel('未同步').count()
}

/** Back from the chart. What could not be sent the application asks about, though it has kept it. */
async function leave(): Promise<void> {
  const question = button('确定不保存')
  const isLeft = async () => (await tab('八字命盘').count()) === 0
  await button('返回').tap()
  await expect.poll(async () => (await question.isVisible()) || isLeft()).toBe(true)
  if (!(await isLeft())) await question.tap()
  await tab('八字命盘').waitFor({ state: 'detached' })
}

/** A woman born near Beijing at 11:05, when it was 10:53 by the sun: 巳, not 午. */
async function enterBirth(): Promise<void> {
  await enterDigits('199005151105')
  await confirm()
  await phone.page.getByLabel('姓名：').fill('李清照')
  await phone.page.getByRole('radio', { name: '女' }).tap()
  await button('默认/北京时间').tap()
  await turn('省', '北京')
  await confirm()
  await text('1990-05-15  10:53').waitFor()
}
const BIRTH = '庚午 辛巳 庚辰 辛巳'

test('signed out, a chart can be read and written on, and nothing is lost unasked', async () => {
  await server.stop()
  await enterBirth()
  await button('不保存').tap()
  await text('没有分组信息，需要登陆才可以保存！').waitFor()
  await cast()
  expect(await pillars()).toBe(BIRTH)
  await phone.page.locator('[data-kind=cycle] button').nth(2).tap()
  await expect.poll(() => phone.page.locator('[data-row=日期]').innerText()).toContain('大运')
  await write('解盘断语', '身强')
  await text('还没有登录哦').waitFor()
  await phone.page.evaluate(() => history.back())
  await text('还没有登录哦').waitFor({ state: 'detached' })
  await button('返回').tap()
  await text('批注未保存').waitFor()
  await button('确定不保存').tap()
  await expect.poll(() => phone.page.getByLabel('姓名：').inputValue()).toBe('李清照')
  await tab('记录').tap()
  await button('登录 / 注册').waitFor()
  expect(phone.errors).toEqual([])
})

describe('signed in', () => {
  beforeEach(async () => {
    await signIn(phone.page, server.signIn('user'))
    await button('八字').tap()
    // It unfolds once the notebooks have come from the server.
    await phone.page.getByRole('button', { name: '不保存', expanded: false }).waitFor()
  })

  test.each(['up', 'slow', 'down'])(
    'the server is %s: chart and words are there tomorrow, once',
    async state => {
      await enterBirth()
      if (state === 'slow') server.delay = 1000
      if (state === 'down') await server.stop()
      await fileUnder('客户')
      await cast()
      // While the chart is still on its way.
      await write('解盘断语', '身强')

      await tab('八字命盘').tap()
      await button('菜单').tap()
      await phone.page.getByRole('menuitemcheckbox', { name: '切换时间' }).tap()
      if (state !== 'down') await expect.poll(() => stored()[0]?.PaipanAnswer).toBe('身强')
      await button('下一时辰').tap()
      await expect.poll(pillars).toBe('庚午 辛巳 庚辰 壬午')
      await button('分享').tap()
      await phone.page.getByRole('img', { name: '截图' }).waitFor()
      await button('关闭').tap()
      await write('后续反馈', '应验')
      await leave()
      // The answer to the last words finds the chart closed.
      if (state !== 'down') await expect.poll(() => stored()[0]?.PaipanFeedback).toBe('应验')
      await tab('记录').tap()
      await line('李清照').waitFor()

      await restart()
      await tab('记录').tap()
      await line('李清照').waitFor()
      if (state === 'down') {
        await line('李清照').getByLabel('未同步').waitFor()
        await server.start()
        await expect.poll(pullDown).toBe(0)
      }
      expect(await listedPillars('李清照')).toBe(BIRTH.replaceAll(' ', ''))
      await line('李清照').tap()
      await tab('批注').tap()
      await expect.poll(() => button('后续反馈').innerText()).toBe('应验')
      expect(await button('解盘断语').innerText()).toBe('身强')
      await tab('八字命盘').tap()
      expect(await pillars()).toBe(BIRTH)
      const [, clients] = server.account('user').notebooks
      expect(stored()).toHaveLength(1)
      expect(stored()[0]).toMatchObject({
        NotebookId: clients!.NotebookId,
        PaipanTypeDate: [1990, 5, 15, 11, 5],
        PaipanAnswer: '身强',
        PaipanFeedback: '应验',
      })
      expect(phone.errors).toEqual([])
    },
  )

  test('a birth in the leap month of 2033 is entered and found by its lunar date', async () => {
    await enterDigits('203312012330')
    await tab('农历').tap()
    await turn('月', '闰冬月')
    await turn('日', '十一')
    await confirm()
    expect(await moment().innerText()).toBe('2033年闰冬月十一  23:30')
    await phone.page.getByLabel('姓名：').fill('闰生')
    await fileUnder('家人')
    await cast()
    await text('2034-01-01(闰冬月十一) 23:30').waitFor()
    // The late 子 hour belongs to the day after.
    expect(await pillars()).toBe('癸丑 甲子 戊午 壬子')
    await text('添加到记录').waitFor()
    await restart()
    await tab('记录').tap()
    expect(await listedPillars('闰生')).toBe('癸丑甲子戊午壬子')
    expect(stored()[0]).toMatchObject({ PaipanType: 13, PaipanTypeDate: [2034, 1, 1, 23, 30] })
    expect(phone.errors).toEqual([])
  })

  test('a birth is found by its four pillars, which its chart then bears', async () => {
    const kashgar = { provinceName: '新疆', cityName: '喀什', areaName: '喀什市', areaId: '1' }
    await setPreferences(phone.page, { bzSunDateCityKey: JSON.stringify(kashgar) })
    await enterDigits('199005151030')
    await tab('四柱').tap()
    await phone.page.getByRole('group', { name: '时柱' }).getByRole('button').tap()
    await turn('地支', '午')
    await button('确定').tap()
    await button('时间反查').tap()
    await button('1990年5月15日 12时0分').tap()
    await expect.poll(() => moment().innerText()).toBe('1990-05-15  12:00')
    await phone.page.getByLabel('姓名：').fill('四柱生')
    await fileUnder('家人')
    await cast()
    expect(await pillars()).toBe('庚午 辛巳 庚辰 壬午')
    await text('添加到记录').waitFor()
    await restart()
    await tab('记录').tap()
    expect(await listedPillars('四柱生')).toBe('庚午辛巳庚辰壬午')
    expect(phone.errors).toEqual([])
  })
})
