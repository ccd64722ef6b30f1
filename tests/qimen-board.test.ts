/** The Qi Men board in the browser: plates as on a practitioner's slip, their explanations, methods and ring. */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { crowdedTexts, enlargeLetters, openChart } from './boards'
import { type Phone, startPhone } from './browser'

let phone: Phone
beforeEach(async () => {
  phone = await startPhone()
  await phone.page.clock.setFixedTime('2026-12-31T12:00:00+08:00')
})
afterEach(() => phone.discard())

const PEOPLE = [{ name: '李清照', gender: 0, year: 1996, month: 2, day: 10, hour: 8 }]
const TURNING = { PaipanType: 30, PaipanTypeDate: [2024, 8, 15, 10, 30], PaipanCustomers: PEOPLE }
const FLYING = { PaipanType: 30, PaipanTypeDate: [2024, 5, 20, 14, 30], LiuRenGuirenType: 1 }
/** An hour of 甲: every star and gate is at home. */
const AT_HOME = { PaipanType: 30, PaipanTypeDate: [2025, 6, 10, 16, 20] }

const palace = (key: string) => phone.page.locator(`[data-palace="${key}"]`)
const region = (key: string, tab: number) => palace(key).locator(`[data-tab="${tab}"]`)
const button = (name: string | RegExp) => phone.page.getByRole('button', { name })

async function open(note: object): Promise<void> {
  await openChart(phone, note)
  await palace('6').waitFor()
}

/** Spirit, star, gate, heaven stem over earth stem, and marks. */
const plate = () =>
  phone.page.locator('[data-palace]').evaluateAll(palaces =>
    palaces.map(element => {
      const text = (part: string) => element.querySelector(part)!.textContent.trim()
      const [spirit, star, gate, heaven, earth] = [1, 2, 3, 4, 5].map(tab => text(`[data-tab="${tab}"]`))
      return [spirit, star, gate, `${heaven}/${earth}`, text('[data-marks]')].filter(Boolean).join(' ')
    }),
  )

async function turn(...names: string[]): Promise<void> {
  for (const name of names) {
    await button('菜单').tap()
    await phone.page.getByRole('menuitemcheckbox', { name }).tap()
  }
}

test('a turning and a flying plate', async () => {
  const { page } = phone
  await open(TURNING)
  expect(await plate()).toEqual([
    '白虎 天蓬 杜门 己/丙',
    '六合 天任 景门 辛刑/庚 〇',
    '太阴 天冲 死门 乙/戊 〇',
    '玄武 天心 伤门 癸/乙',
    '/丁',
    '腾蛇 天辅 惊门 丙/壬',
    '九地 天柱 生门 壬/辛',
    '九天 禽芮 休门 戊/己',
    '值符 天英 开门 庚/癸 马',
  ])
  await page.getByText('旬首：甲申  阴遁：二局').waitFor()
  await page.getByText('女1 本命: 丙子　行年: 癸卯').waitFor()
  expect(await page.locator('[data-pillar]').allTextContents()).toEqual(['甲辰', '壬申', '辛亥', '癸巳'])

  await open(FLYING)
  expect(await plate()).toEqual([
    '值符 天蓬 开门 戊/辛 马',
    '太常 天心 死门 癸/乙',
    '九地 天任 杜门 丙/己刑',
    '九天 天英 中门 乙/庚',
    '腾蛇 天芮 惊门 己/壬',
    '六合 天辅 景门 辛/丁',
    '勾陈 天禽 休门 壬/丙',
    '朱雀 天柱 伤门 丁/戊',
    '太阴 天冲 生门 庚/癸 〇',
  ])
  expect(phone.errors).toEqual([])
})

test('only "确定" changes the methods; the choice of one is kept for the next chart', async () => {
  const { page } = phone
  await open(AT_HOME)
  const home = await plate()
  expect(home[6]).toBe('值符 天任 生门 庚刑/庚刑 马')
  const dialog = page.getByText('选择盘式-定局-神煞-寄宫')
  const choose = async () => {
    await button('转盘 - 拆补').tap()
    await page.getByRole('radio', { name: '寄戊宫' }).tap()
  }
  await choose()
  await page.evaluate(() => history.back())
  await dialog.waitFor({ state: 'detached' })
  expect(await plate()).toEqual(home)
  await choose()
  await button('确定').tap()
  await dialog.waitFor({ state: 'detached' })
  await page.locator('[data-palace="6"]', { hasText: '值符天任' }).waitFor()
  await open(AT_HOME)
  await page.locator('[data-palace="6"]', { hasText: '值符天任' }).waitFor()
})

test('each sign of a palace opens the dialog at its own tab', async () => {
  const { page } = phone
  const close = async () => {
    await button('关闭').tap()
    await page.getByText(/^. \d 宫$/).waitFor({ state: 'detached' })
  }
  await open(TURNING)
  const labels = ['格局', '九天', '禽芮', '休门', '天:戊', '地:己', '暗:壬']
  for (const [tab, label] of labels.entries()) {
    await (tab === 0 ? palace('1').getByText('贵人入狱') : region('1', tab)).tap()
    await page.getByRole('tab', { name: label, selected: true }).waitFor()
    await page.getByText('坎 1 宫').waitFor()
    if (tab === 0) {
      await button(/^戊加己：「贵人入狱」/).tap()
      await page.getByText('古诀').first().waitFor()
    }
    await close()
  }
  // Rows of one kind stay unfolded, whatever the palace.
  await palace('9').getByText('白虎出力').tap()
  await page.getByRole('button', { name: /^辛加庚：/, expanded: true }).waitFor()
  await close()
  await region('5', 5).tap()
  await page.locator('[data-palace="5"][data-selected]').waitFor()
  expect(await page.getByText('5 宫').count()).toBe(0)
  expect(phone.errors).toEqual([])
})

test('the ring follows the moment, until its month general is chosen by hand', async () => {
  const { page } = phone
  await open({ ...TURNING, PaipanTypeDate: [2024, 8, 22, 20, 30] })
  await turn('遁甲穿壬', '切换时间')
  const general = button('月将')
  expect(await general.textContent()).toBe('午')
  // 处暑 comes at 22:55.
  await button('下一时辰').tap()
  await button('下一时辰').tap()
  await page.getByText('2024-08-23(七月二十) 00:30').waitFor()
  expect(await general.textContent()).toBe('巳')
  await general.tap()
  await page.getByRole('option', { name: '卯' }).tap()
  await button('还原时间').tap()
  await page.getByText('2024-08-22(七月十九) 20:30').waitFor()
  expect(await general.textContent()).toBe('卯')
  expect(await page.locator('[data-earth]', { hasText: '☀️' }).textContent()).toMatch(/^☀️卯/)
})

test('beside a chart of Bazi, whatever its school, stands a plate by the usual methods', async () => {
  const { page } = phone
  await openChart(phone, {
    PaipanType: 10,
    PaipanTypeDate: [2024, 8, 15, 8, 30],
    LiuRenGuirenType: 1,
    PaipanCustomers: PEOPLE,
  })
  const tab = page.getByRole('tab', { name: '奇门同参' })
  await page.getByRole('tab', { name: '批注' }).waitFor()
  expect(await tab.count()).toBe(0)
  await turn('奇门同参', '切换时间')
  await tab.tap()
  await button('转盘 - 拆补').waitFor()
  await page.getByRole('tab', { name: '八字命盘' }).tap()
  await button('下一时辰').tap()
  await tab.tap()
  await page.getByText('旬首：甲申  阴遁：二局').waitFor()
  expect((await plate())[0]).toBe('白虎 天蓬 杜门 己/丙')
  await button('分享').tap()
  const picture = page.getByRole('img', { name: '截图' })
  await picture.waitFor()
  const board = await page.locator('[role=tabpanel] > div').last().boundingBox()
  const { width, height } = await picture.evaluate((image: HTMLImageElement) => ({
    width: image.naturalWidth,
    height: image.naturalHeight,
  }))
  expect(height / width).toBeCloseTo(board!.height / board!.width, 1)
  expect(phone.errors).toEqual([])
})

test('with all that can be shown, in large letters on a small screen, every character has its room', async () => {
  const { page } = phone
  await page.setViewportSize({ width: 360, height: 640 })
  await open({ ...TURNING, PaipanType: 32, PaipanTypeBaoshu: 3 })
  await turn('显示旺衰', '显地盘神', '遁甲穿壬', '切换时间')
  await enlargeLetters(page)
  for (const note of [undefined, FLYING]) {
    if (note) {
      await open(note)
      await enlargeLetters(page)
    }
    expect(await crowdedTexts(page, '[data-board]', '[data-palace] > *, [data-earth]')).toEqual([])
  }
})
