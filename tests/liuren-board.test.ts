/** The Liu Ren board in the browser: from the form to the lesson, its layouts, its pages and the steps through time. */
import type { Route } from 'playwright-core'
import { afterEach, expect, test } from 'vitest'
import { crowdedTexts, enlargeLetters, openChart } from './boards'
import { type Phone, startPhone } from './browser'
import { setPreferences } from './preferences'

const NOTE = { PaipanType: 0, PaipanTypeDate: [2004, 8, 13, 22, 30], LiuRenYuejiang: 6, Title: '求财' }

let phone: Phone
afterEach(() => phone.discard())

const button = (name: string) => phone.page.getByRole('button', { name, exact: true })
const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true })
const panel = () => phone.page.getByRole('tabpanel')

/** The rows of a table of the board; a free place is a blank. */
const table = (kind: string) =>
  phone.page.locator(`[data-kind=${kind}]`).evaluate(element => {
    const cells = [...element.children].map(({ textContent }) => textContent || '　')
    const columns = Number((element as HTMLElement).dataset.columns)
    return Array.from({ length: cells.length / columns }, (_, row) =>
      cells.slice(row * columns, (row + 1) * columns).join(''),
    )
  })

const choose = async (entry: string) => {
  await button('菜单').tap()
  await phone.page.getByText(entry, { exact: true }).tap()
  await phone.page.locator('[role=menu]').waitFor({ state: 'detached' })
}

async function castNow(moment: string): Promise<void> {
  phone = await startPhone({ permissions: ['clipboard-read', 'clipboard-write'] })
  await phone.page.clock.setFixedTime(`${moment}:00+08:00`)
  await phone.page.reload()
  await button('六壬').tap()
  await button('起  课').tap()
  await phone.page.getByText('天马:').waitFor()
}

test('a lesson cast from the form, with all that the old books say of it', async () => {
  await castNow('2004-08-13T16:00')
  const { page } = phone
  await page.getByText('甲申壬申甲子壬申(正时)午将').waitFor()
  expect(await table('lessons')).toEqual(['虎玄玄后', '申戌戌子', '戌子子甲'])
  expect(await table('transmissions')).toEqual(['财〇戌玄　', '官壬申虎☉', '子庚午龙　'])
  await panel().getByText('课名：甲子日第三局 干上子').waitFor()
  await tab('案例').tap()
  await panel().locator('article').nth(3).waitFor()
  expect(await panel().locator('article').count()).toBe(4)
  await tab('神煞').tap()
  expect(await panel().locator('p', { hasText: '酉：' }).innerText()).toContain('闭口')
  // The category that is chosen there is the one that the palaces show.
  await choose('切换排版')
  await page.getByRole('radio', { name: '十二宫格' }).tap()
  await page.getByRole('radio', { name: '婚姻' }).tap()
  await expect.poll(() => button('申宫').innerText()).not.toContain('月')
  // A tap on a part of a palace opens what the books say of this part.
  await button('子宫').getByText('戌').tap()
  await page.getByText('神将：河魁戌').waitFor()
  expect(phone.errors).toEqual([])
})

test('the text that is copied', async () => {
  await castNow('1949-10-01T15:00')
  await choose('复制竖排')
  await phone.page.getByText('已复制到粘贴板！').waitFor()
  const copied = await phone.page.evaluate(() => navigator.clipboard.readText())
  expect(copied).toMatch(/^1949年10月1日 15时0分\n己丑 癸酉 甲子 壬申 \(正时\)\n.*　合勾龙空　\n\n$/s)
})

test('a lesson with three equal transmissions, and the people it was cast for', async () => {
  await castNow('2024-02-25T17:00')
  const { page } = phone
  await page.getByText('甲辰丙寅己未癸酉(正时)亥将').waitFor()
  expect(await table('transmissions')).toEqual(['子辛酉后　', '子辛酉后　', '子辛酉后　'])
  await choose('显示课体')
  await page.getByText('八专 独足', { exact: true }).waitFor()
  const palaces = await page.locator('[aria-label$=宫]').allInnerTexts()
  expect(palaces.filter(text => /[初中末]/.test(text)).map(text => text.replace(/\s/g, ''))).toEqual([
    '初中末合后辛酉',
  ])

  const birth = { year: 1990, month: 6, day: 1, hour: 8 }
  const people = [
    { ...birth, gender: 1 },
    { ...birth, gender: 0 },
    { year: 2000, month: 1, day: 10, hour: 8, gender: 1 },
  ]
  const moment = { PaipanTypeDate: [2024, 2, 25, 17, 0], LiuRenYuejiang: 11 }
  await openChart(phone, { ...NOTE, ...moment, PaipanCustomers: people })
  for (const years of ['庚午　行年: 庚子', '庚午　行年: 戊戌', '己卯　行年: 辛卯'])
    await page.getByText(years).waitFor()
})

test('steps across midnight bring the lesson and its texts, also when these fail at first', async () => {
  phone = await startPhone()
  const { page } = phone
  await page.route('**/assets/liuren/1.json', route => route.abort(), { times: 1 })
  await setPreferences(page, { lrShowDateChageButton: true })
  await openChart(phone, NOTE)
  const named = (title: string) => panel().getByText(`课名：${title}`)
  await named('甲子日第六局').waitFor()
  await button('下一时辰').tap()
  await page.getByText('参考文字加载失败').waitFor()
  await button('重试').tap()
  await named('乙丑日第七局').waitFor()
  const bold = () => page.locator('header [data-bold]').allInnerTexts()
  expect((await bold()).join('')).toBe('乙丑丙子')
  for (const step of ['上一时辰', '下一时辰', '上一时辰', '还原时间']) await button(step).tap()
  await named('甲子日第六局').waitFor()
  expect(await named('乙丑日').count()).toBe(0)
  expect(await bold()).toEqual([])
})

test('a palace says that its texts are on their way, or could not be read, but only where it needs them', async () => {
  phone = await startPhone()
  const { page } = phone
  let held: Route | undefined
  const hold = (route: Route) => {
    held = route
  }
  await page.route('**/assets/liuren/palaces.json', hold, { times: 1 })
  await openChart(phone, NOTE)
  const dialog = page.getByRole('dialog')
  await button('子宫').tap()
  await dialog.getByText('：').first().waitFor()
  const signs = dialog.getByRole('status').or(dialog.getByRole('button', { name: '重试' }))
  expect(await signs.filter({ visible: true }).count()).toBe(0)
  await dialog.getByRole('tab', { name: '地:子' }).tap()
  await dialog.getByRole('status', { name: '加载中' }).waitFor()
  await held!.abort()
  await dialog.getByRole('button', { name: '重试' }).tap()
  await dialog.getByText('概念：').waitFor()
  await dialog.getByRole('tab', { name: '神煞' }).tap()
  expect(phone.errors).toEqual([])
})

test('the pages under the board are those that the settings leave', async () => {
  phone = await startPhone()
  const { page } = phone
  await openChart(phone, NOTE)
  await tab('取象').tap()
  await panel().getByText('《六壬大全·神将释》').waitFor()
  await choose('换主题')
  expect(await tab('取象').getAttribute('aria-selected')).toBe('true')
  await button('辅助项').tap()
  for (const name of ['直指', '占法']) await page.getByRole('group', { name }).getByRole('switch').tap()
  expect(await page.locator('[role=tab]').count()).toBe(8)
  await button('完成').tap()
  await expect
    .poll(() => page.getByRole('tab').allInnerTexts())
    .toEqual(['神煞', '旺衰', '批注', '集应钤', '案例', '取象'])
})

test('the "Ai" button never lies over the gear of the tab bar, nor over what is chosen under it', async () => {
  // As low as on many phones, with the board as it is at first.
  phone = await startPhone({ width: 390, height: 790 })
  const { page } = phone
  await openChart(phone, NOTE)
  await button('辅助项').waitFor()
  const distance = () =>
    page.evaluate(() => {
      const buttons = [...document.querySelectorAll('button')]
      const own = buttons.find(({ textContent }) => textContent === 'Ai')!.getBoundingClientRect()
      const others = document.querySelectorAll(
        '[aria-label=辅助项], [role=tabpanel] [aria-label=分组], [role=tabpanel] header > button',
      )
      const distances = [...others].map(other => {
        const { top, bottom } = other.getBoundingClientRect()
        return Math.max(own.top - bottom, top - own.bottom)
      })
      return Math.min(...distances)
    })
  const scroll = (step: number) =>
    page.evaluate(top => {
      document.querySelector('[role=tablist]')!.parentElement!.parentElement!.scrollTop = top
    }, step)
  for (const step of [0, 20, 40, 60]) {
    await scroll(step)
    await expect.poll(distance).toBeGreaterThanOrEqual(3.9)
  }
  // A further line on the board moves the bar, too.
  await scroll(0)
  await choose('常用神煞')
  await expect.poll(distance).toBeGreaterThanOrEqual(3.9)
  await choose('常用神煞')
  // So does a board that gets its height late.
  for (let growth = 0; growth < 4; growth++) {
    await page.evaluate(() => {
      const bar = document.querySelector('[role=tablist]')!.parentElement!
      const board = bar.previousElementSibling as HTMLElement
      board.style.height = `${board.offsetHeight + 20}px`
    })
    await expect.poll(distance).toBeGreaterThanOrEqual(3.9)
  }
  for (const [name, choice] of [
    ['批注', '分组'],
    ['旺衰', '木-甲乙寅卯'],
  ]) {
    await tab(name).tap()
    await panel().getByRole('button', { name: choice }).waitFor()
    for (const step of [0, 20, 40, 60, 80]) {
      await scroll(step)
      await expect.poll(distance).toBeGreaterThanOrEqual(3.9)
    }
  }
})

test('with large letters on a small screen every character has its room, in all layouts', async () => {
  phone = await startPhone({ width: 360, height: 640 })
  const { page } = phone
  const options =
    'lrShowKetiHeaderView lrShowDateChageButton lrShowRiChenChangSheng lrShowDungan lrShowMainShensha lrShowTongDaoLine lrShowDiPan'
  await setPreferences(page, Object.fromEntries(options.split(' ').map(option => [option, true])))
  await openChart(phone, {
    ...NOTE,
    PaipanTypeDate: [2024, 2, 25, 17, 0],
    LiuRenYuejiang: 11,
    GuirenMethod: 2,
  })
  await page.getByText('天马:').waitFor()
  await enlargeLetters(page)
  for (const layout of [
    '竖排带宫格',
    '竖排-纯文字',
    '横排-纯文字',
    '十二宫格',
    '圆盘-六壬运移盘',
    '圆盘-六壬运移盘2',
  ]) {
    await choose('切换排版')
    await page.getByRole('radio', { name: layout, exact: true }).tap()
    await page.getByRole('radio', { name: layout, exact: true }).waitFor({ state: 'detached' })
    const crowded = await crowdedTexts(page, '[data-layout]', '[aria-label$=宫], [data-centre], svg')
    expect({ layout, crowded }).toEqual({ layout, crowded: [] })
  }
})
