/** Conversations on a phone: what answers may do, how long lists stand still, and how questions are written and spoken. */
import type { Page } from 'playwright-core'
import { afterAll, afterEach, describe, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { compose } from './input-method'
import { serveTestPage } from './test-page'
import { pointOn, standStill } from './touch'

const gallery = await serveTestPage('gallery')
let phone: Phone | undefined

afterEach(() => phone?.discard())
afterAll(() => gallery.close())

async function open(name: string, prepare?: (page: Page) => Promise<unknown>): Promise<Page> {
  phone = await startPhone()
  const { page } = phone
  await prepare?.(page)
  await page.goto(`${gallery.address}?open=${name}`)
  await page.getByText('聊一聊').waitFor()
  await standStill(page)
  return page
}

describe('an answer', () => {
  test('that is hostile runs nothing, opens nothing, and leaves its neighbours legible', async () => {
    const asked: string[] = []
    const page = await open('hostile', async page =>
      page.on('request', request => {
        // The phone starts with the application, which may still be asking for something.
        if (page.url().startsWith(gallery.address)) asked.push(request.url())
      }),
    )
    await page.getByText('后一句').waitFor()
    // Until it has been read, the text stands there as it came.
    await page.getByText('[点我](').waitFor({ state: 'detached' })
    await page.getByText('深处').scrollIntoViewIfNeeded()
    await page.getByText('点我').scrollIntoViewIfNeeded()
    // Two quick taps would open the panel of actions.
    for (const name of ['点我', '文件', '启动']) await page.getByText(name).first().dispatchEvent('click')
    await page.getByText('<script>window.harmed = 1</script>').waitFor()
    await page.getByRole('img', { name: '图片无法加载' }).waitFor()
    await page.getByText('前一句').waitFor()
    expect(await page.evaluate(() => 'harmed' in window)).toBe(false)
    expect(await page.evaluate(() => window.device.askedFor('openAddress'))).toEqual([])
    expect(asked.filter(address => !address.startsWith(gallery.address))).toEqual([
      expect.stringContaining('public/none.png'),
    ])
    expect(phone!.errors).toEqual([])
  })

  test('shows tables, tasks, emoji and code as they are meant, and gives its code unchanged', async () => {
    const page = await open('conversation')
    const copy = page.getByRole('button', { name: 'Copy' })
    await copy.first().scrollIntoViewIfNeeded()
    await page.getByRole('cell', { name: '重审' }).waitFor()
    expect(await page.getByRole('columnheader').allTextContents()).toEqual(['课体', '取法', '吉凶'])
    expect(
      await page
        .getByRole('checkbox')
        .evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).checked)),
    ).toEqual([true, false])
    await page.getByText('🧭').waitFor()
    const colour = (text: string) =>
      page
        .getByText(text, { exact: true })
        .first()
        .evaluate(element => getComputedStyle(element).color)
    expect(await colour('export')).toBe('rgb(137, 89, 168)')
    expect(await colour('def')).toBe('rgb(137, 89, 168)')
    expect(await colour('"甲子"')).toBe('rgb(113, 140, 0)')
    await copy.first().tap()
    await page.getByText('Copied to clipboard').waitFor()
    expect(await page.evaluate(() => window.device.clipboardText)).toBe(
      '/** 五鼠遁 */\nexport function hourStem(day: number, hour: number): number {\n  return ((day % 5) * 2 + hour) % 10 // 甲己还加甲\n}\n',
    )
    // A touch that a busy machine draws out is a long press.
    await page.getByRole('link', { name: '说明' }).dispatchEvent('click')
    await expect
      .poll(() => page.evaluate(() => window.device.askedFor('openAddress')))
      .toEqual([['https://book.example/one']])
  })
})

describe('an answer about the four pillars', () => {
  test.each([
    { width: 390, size: 0 },
    { width: 360, size: 1 },
  ])('shows the hour, too, at $width pixels', async ({ width, size }) => {
    const page = await open(`pillars&size=${size}`, page => page.setViewportSize({ width, height: 844 }))
    const isWhole = await page
      .getByRole('table')
      .evaluateAll(tables =>
        tables.map(({ parentElement: frame }) => frame!.scrollWidth <= frame!.clientWidth),
      )
    // Eight columns could not be read if they had to fit.
    expect(isWhole).toEqual([true, false])
  })

  test('has two links in a sentence that names two addresses', async () => {
    const page = await open('pillars')
    const links = page.getByRole('link')
    expect(await links.allTextContents()).toEqual(['https://book.example/12', 'https://book.example/13'])
    await links.last().dispatchEvent('click')
    await expect
      .poll(() => page.evaluate(() => window.device.askedFor('openAddress')))
      .toEqual([['https://book.example/13']])
  })
})

test('a table that is long and wide moves as one', async () => {
  const page = await open('pillars')
  await page.evaluate(() => {
    const rows = Array<string>(60).fill('| 宜静不宜动 '.repeat(9))
    window.conversation.write(['流年：', '| 年 '.repeat(9), '|-'.repeat(9), ...rows].join('\n'), true)
  })
  const frames = page.getByRole('table').locator('..')
  await expect.poll(() => frames.count()).toBe(3)
  await frames.last().evaluate(frame => frame.scrollTo(100, 0))
  await expect
    .poll(() => frames.evaluateAll(all => all.map(({ scrollLeft }) => scrollLeft)))
    .toEqual([100, 100, 100])
})

describe('a list of 5,000 messages', () => {
  const list = (page: Page) => page.locator('main > div').last()
  /** Where a text stands on the screen. */
  const place = async (page: Page, text: string) =>
    (await page.getByText(text, { exact: true }).boundingBox())?.y
  /** Waits until the list has kept still for twenty frames. */
  const settled = (page: Page) =>
    list(page).evaluate(async element => {
      for (let still = 0, before = element.scrollTop; still < 20; still++) {
        await new Promise(requestAnimationFrame)
        if (element.scrollTop !== before) still = 0
        before = element.scrollTop
      }
    })
  const distanceToEnd = (page: Page) =>
    list(page).evaluate(
      ({ scrollHeight, scrollTop, clientHeight }) => scrollHeight - scrollTop - clientHeight,
    )

  test.each(['no-preference', 'reduce'] as const)(
    'opens at its end, follows a growing answer there, and scrolls up to its start (motion: %s)',
    async reducedMotion => {
      const page = await open('long', page => page.emulateMedia({ reducedMotion }))
      await page.getByText('第 2500 答').waitFor()
      await page.evaluate(async () => {
        for (let length = 1; length < 60; length++) {
          window.conversation.write('飞龙在天，利见大人。\n\n'.repeat(length), false)
          await new Promise(requestAnimationFrame)
        }
      })
      await expect.poll(() => distanceToEnd(page)).toBeLessThan(2)
      await list(page).evaluate(element => element.scrollTo(0, 0))
      await page.getByText('第 1 问').waitFor()
    },
  )

  test('stands still under the eyes of a reader, whatever grows below or comes in above', async () => {
    const page = await open('long')
    await page.getByText('第 2500 答').waitFor()
    await page.mouse.move(200, 400)
    for (let turn = 0; turn < 5; turn++) {
      await page.mouse.wheel(0, -700)
      await page.waitForTimeout(100)
    }
    await settled(page)
    const read = (await page
      .getByText(/^第 \d+ 问/)
      .evaluateAll(
        elements => elements.find(element => element.getBoundingClientRect().top > 200)?.textContent,
      ))!
    const before = await place(page, read)
    await page.evaluate(() => window.conversation.write('长'.repeat(5000), false))
    await page.evaluate(() => window.conversation.add('receiver', '新的回答'))
    await settled(page)
    expect(await place(page, read)).toBe(before)
    await page.evaluate(() => window.conversation.addAbove(50))
    await settled(page)
    expect(Math.abs((await place(page, read))! - before!)).toBeLessThanOrEqual(1)
    await page.evaluate(() => window.conversation.add('sender', '新的问题'))
    await page.getByText('新的问题').waitFor()
    await expect.poll(() => distanceToEnd(page)).toBeLessThan(2)
  })
})

describe('a question', () => {
  const submitted = (page: Page) => page.evaluate(() => window.conversation.submitted)

  test('is written in a low window, too, where its field stands free below the suggestions', async () => {
    const page = await open('empty', page => page.setViewportSize({ width: 390, height: 300 }))
    // A tap on a suggestion that covers the field would send that one.
    await page.getByPlaceholder('输入想问的事情').tap()
    expect(await submitted(page)).toEqual([])
    await page.getByRole('button', { name: '何时宜出行？' }).tap()
    expect(await submitted(page)).toEqual(['何时宜出行？'])
  })

  test('composed in Chinese is sent by the Enter after the one that takes the word', async () => {
    const page = await open('conversation')
    const field = page.getByRole('textbox')
    await field.tap()
    const keyboard = await compose(page, 'm', 'mi', 'ming')
    await keyboard.send('Input.dispatchKeyEvent', {
      type: 'rawKeyDown',
      key: 'Process',
      code: 'Enter',
      windowsVirtualKeyCode: 229,
    })
    expect(await submitted(page)).toEqual([])
    await keyboard.send('Input.insertText', { text: '命' })
    await page.keyboard.press('Shift+Enter')
    await page.keyboard.type('b')
    await page.keyboard.press('Enter')
    expect(await submitted(page)).toEqual(['命\nb'])
    expect(await field.inputValue()).toBe('')
  })

  test('stays in its field when it cannot be sent', async () => {
    const page = await open('conversation&token=')
    await page.getByRole('textbox').fill('财运')
    await page.getByRole('button', { name: '发送', exact: true }).tap()
    await page.getByText('请登录后使用！').waitFor()
    expect(await page.getByRole('textbox').inputValue()).toBe('财运')
    expect(await submitted(page)).toEqual([])
  })

  test('that failed can be sent again', async () => {
    const page = await open('conversation')
    await page.getByRole('button', { name: '重新发送' }).tap()
    await page.getByText('发送失败，重发该消息？').waitFor()
    await standStill(page)
    await page.getByRole('button', { name: '重新发送' }).last().tap()
    await expect.poll(() => page.evaluate(() => window.conversation.resent)).toEqual([7])
  })
})

describe('a spoken question', () => {
  const record = (page: Page) => page.getByRole('button', { name: '长按说话' })
  const asked = (page: Page) =>
    page.evaluate(() =>
      window.device.asked
        .map(({ operation }) => operation)
        .filter(name => /^recorder\.(start|stop|cancel)/.test(name)),
    )

  async function openPanel(prepare?: () => void): Promise<Page> {
    const page = await open('conversation', page => page.clock.install())
    if (prepare) await page.evaluate(prepare)
    await page.getByRole('button', { name: '语音输入' }).tap()
    await record(page).waitFor()
    // However slow the machine, a spoken word takes as long as the test says.
    await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
    // The panel takes no touch before it has risen, frame by frame.
    await page.clock.runFor(1000)
    const { x, y } = await pointOn(record(page))
    await page.mouse.move(x, y)
    return page
  }

  test('is refused without a microphone', async () => {
    const page = await openPanel(() => {
      window.device.microphonePermission = 'permanentlyDenied'
    })
    await page.getByText('请授予录音权限').waitFor()
    await page.mouse.down()
    await page.getByText('需要录音权限').waitFor()
    expect(await asked(page)).toEqual([])
  })

  test('is too short when the finger leaves at once', async () => {
    const page = await openPanel()
    await page.mouse.down()
    await page.clock.runFor(300)
    await page.getByText(/^0\.\d+ s$/).waitFor()
    await page.mouse.up()
    await page.clock.resume()
    await page.getByText('说话时间太短').waitFor()
    expect(await asked(page)).toEqual(['recorder.start', 'recorder.stop'])
  })

  test('ends when the finger leaves before the microphone was ready', async () => {
    const page = await openPanel(() => {
      window.device.recorder.start = () => new Promise(resolve => setTimeout(resolve, 3000))
    })
    await page.mouse.down()
    await page.mouse.up()
    await page.clock.resume()
    await page.getByText('说话时间太短').waitFor()
    await page.clock.runFor(5000)
    expect(await asked(page)).toEqual(['recorder.cancel'])
    await expect.poll(() => page.getByText(/ s$/).count()).toBe(0)
  })

  test('stops by itself after a minute, and is written into the field', async () => {
    const page = await openPanel()
    await page.mouse.down()
    await page.clock.runFor(300)
    await page.getByText(/^0\.\d+ s$/).waitFor()
    await page.clock.runFor(60_000)
    await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('说出来的问题')
    await page.mouse.up()
    expect(await asked(page)).toEqual(['recorder.start', 'recorder.stop'])
  })
})
