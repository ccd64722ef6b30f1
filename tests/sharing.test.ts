/** Texts and pictures on their way out of the application: shared, saved, and what the user is told when that fails. */
import type { Page } from 'playwright-core'
import { afterAll, afterEach, expect, test } from 'vitest'
import { type Phone, startPhone } from './browser'
import { serveTestPage } from './test-page'
import { standStill } from './touch'

/**
 * Served once for the whole file. Each test then starts a phone of its own, so changes to
 * `window.device` end with the test that made them.
 */
const gallery = await serveTestPage('gallery')
let phone: Phone | undefined

afterEach(() => phone?.discard())
afterAll(() => gallery.close())

/**
 * `name` goes into the address as it stands, so it can carry further parameters: 'long&count=60'
 * becomes `?open=long&count=60`. The promise resolves only after `text` is visible and the page
 * has come through `standStill`, so a test can tap at once.
 */
async function open(name = 'cards', text = '邀新有礼'): Promise<Page> {
  phone = await startPhone()
  const { page } = phone
  await page.goto(`${gallery.address}?open=${name}`)
  await page.getByText(text).waitFor()
  await standStill(page)
  return page
}

/**
 * Gives one list for each recorded call, holding that call's arguments. A file is shortened inside
 * the page to its name, its type and bytes 1 to 3, which spell "PNG" in a real PNG because its
 * signature starts with 0x89 and then those letters. `operation` is handed over as an argument
 * because the function runs in the browser and can't see variables of the test.
 */
const asked = (page: Page, operation: string) =>
  page.evaluate(
    name =>
      window.device.askedFor(name).map(details =>
        details.map(detail => {
          // The cast is only for the compiler: an argument may also be a string or undefined.
          // Neither has `bytes`, so both come through unchanged.
          const file = detail as { name?: string; type?: string; bytes?: Uint8Array }
          return file?.bytes
            ? `${file.name} ${file.type} ${String.fromCharCode(...file.bytes.slice(1, 4))}`
            : detail
        }),
      ),
    operation,
  )

test('an invitation goes to WeChat, or to another application when the phone has none', async () => {
  const page = await open()
  const invite = page.getByRole('button', { name: '立即邀请' })
  await invite.tap()
  await page.getByText('分享到朋友圈').tap()
  await expect
    .poll(() => asked(page, 'wechat.share'))
    .toEqual([[{ scene: 'timeline', title: '邀请码分享', text: '邀请码 AB12' }]])
  // The sheet has to be gone before the next tap on the invitation, which it might otherwise
  // cover.
  await page.getByText('分享到朋友圈').waitFor({ state: 'hidden' })
  // Changed in the running page without a reload, so the application has to look again at the next
  // tap.
  await page.evaluate(() => {
    window.device.wechat.installed = false
  })
  await invite.tap()
  await expect.poll(() => asked(page, 'sharing.shareText')).toEqual([['邀请码 AB12', '邀请码分享']])
  // From here on the share reports that the text was only copied, and the user has to be told so.
  await page.evaluate(() => {
    window.device.sharing.shareText = async () => 'copied'
  })
  await invite.tap()
  await page.getByText('已复制到剪贴板').waitFor()
})

test('a picture with the invitation is shared and saved once the server has sent it; what fails is said', async () => {
  const page = await open()
  // The route reads this anew at each request, so turning it over is enough to make the server
  // answer. It must happen before the tap on the retry button.
  let isReachable = false
  await page.route('**/public/share/info', route =>
    isReachable
      ? route.fulfill({
          headers: { 'access-control-allow-origin': '*' },
          json: { qr_code: '', message: '扫码下载' },
        })
      : route.abort(),
  )
  await page.evaluate(() => {
    window.device.wechat.installed = false
  })
  await page.getByRole('button', { name: '分享图片' }).tap()
  const again = page.getByRole('button', { name: '重试' })
  await again.waitFor()
  isReachable = true
  await again.tap()
  await page.getByText('扫码下载').waitFor()
  await standStill(page)
  // Without `exact` the name would match as a part, and '分享图片' contains '分享'.
  await page.getByRole('button', { name: '分享', exact: true }).tap()
  await expect
    .poll(() => asked(page, 'sharing.shareFile'))
    .toEqual([['share-image.png image/png PNG', undefined]])

  const save = async () => {
    await page.getByRole('button', { name: '更多' }).last().tap()
    await page.getByText('保存到本地').tap()
  }
  await save()
  await page.getByText('操作成功').waitFor()
  // The first message must have left the page, or the count at the end would find it and take the
  // failed save for a successful one.
  await page.getByText('操作成功').waitFor({ state: 'hidden' })
  await page.evaluate(() => {
    window.device.sharing.savePicture = () => Promise.reject(new Error('full'))
  })
  await save()
  await page.getByText('保存失败！').waitFor()
  // `count` doesn't wait. It is asked after the failure message has come, when the outcome of the
  // second save is known.
  expect(await page.getByText('操作成功').count()).toBe(0)
})

test('a picture that may be shown but not read is missed in what is saved', async () => {
  const page = await open()
  const code = 'https://pictures.example/code.png'
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"><rect width="100" height="100"/></svg>'
  let mayBeRead = false
  // An `<img>` asks with the resource type "image" and gets its picture, while a script that
  // fetches the same address is cut off until `mayBeRead` is set. That makes the picture visible
  // on the page but out of reach for the code that draws the file.
  await page.route(code, route =>
    mayBeRead || route.request().resourceType() === 'image'
      ? route.fulfill({ contentType: 'image/svg+xml', body: svg })
      : route.abort(),
  )
  await page.route('**/public/share/info', route =>
    route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      json: { qr_code: code, message: '扫码下载' },
    }),
  )
  await page.getByRole('button', { name: '分享图片' }).tap()
  await page.getByText('扫码下载').waitFor()
  await standStill(page)
  const save = async () => {
    await page.getByRole('button', { name: '更多' }).last().tap()
    await page.getByText('保存到本地').tap()
  }
  await save()
  await page.getByText('部分图片无法加载').waitFor()
  mayBeRead = true
  await save()
  await page.getByText('操作成功').waitFor()
  // Two calls: the incomplete picture was saved as well, with a warning in place of the success
  // message.
  expect(await asked(page, 'sharing.savePicture')).toHaveLength(2)
})

test('a long selection becomes several pictures as wide as one: the first is shared, the others are saved', async () => {
  const page = await open('long&count=60', '第 30 答')
  await page.route('**/public/share/info', route =>
    route.fulfill({
      headers: { 'access-control-allow-origin': '*' },
      json: { qr_code: '', message: '扫码下载' },
    }),
  )
  await page.evaluate(() => {
    window.device.wechat.installed = false
  })
  await page.getByText('第 30 答').click({ button: 'right' })
  await page.getByRole('button', { name: '选择' }).last().tap()
  // A slow finger selects, too.
  await page.getByText('第 30 答').click({ delay: 700 })
  await page.getByRole('checkbox', { checked: true }).waitFor()
  await page.getByRole('button', { name: '全选' }).tap()
  await page.getByRole('button', { name: '分享' }).last().tap()
  const invitation = page.getByText('扫码下载')
  await invitation.waitFor()
  await standStill(page)
  // Measured in page pixels two elements above the invitation's text, to be compared below with
  // the heights of the files.
  const { height } = (await invitation.locator('../..').boundingBox())!
  await page.getByRole('button', { name: '分享', exact: true }).tap()
  // The sizes below are read once, without polling, so the message about the saved rest has to be
  // awaited first.
  await page.getByText(/其余 \d 张已保存/).waitFor()
  const sizes = await page.evaluate(() =>
    ['sharing.shareFile', 'sharing.savePicture'].map(name =>
      window.device.askedFor(name).map(([file]) => {
        // A PNG has 8 bytes of signature, then 4 of length and 4 of chunk type, so the width
        // stands at byte 16 and the height at 20, both big-endian as `DataView` reads by default.
        // The offsets count from the start of `buffer`, so `bytes` must begin there too.
        const { buffer } = (file as { bytes: Uint8Array }).bytes
        return { width: new DataView(buffer).getUint32(16), height: new DataView(buffer).getUint32(20) }
      }),
    ),
  )
  expect(sizes.map(({ length }) => length)).toEqual([1, 2])
  // A set with one member means that all three pictures have the same width, 390 * 6 = 2340
  // pixels.
  expect(new Set(sizes.flat().map(({ width }) => width))).toEqual(new Set([390 * 6]))
  // All that stands on the page; each of the two cuts makes two margins out of one distance.
  const drawn = sizes.flat().reduce((sum, picture) => sum + picture.height / 6, 0)
  // Three pictures have two cuts, each adding 10 to the sum. For a height of 3000 the sum must lie
  // between 3015 and 3025, which leaves room for rounding.
  expect(Math.abs(drawn - height - 2 * 10)).toBeLessThan(5)

  await page.evaluate(() => {
    window.device.sharesTogether = true
  })
  await page.getByRole('button', { name: '分享', exact: true }).tap()
  await expect
    .poll(() =>
      page.evaluate(() => window.device.askedFor('sharing.shareTogether').map(files => files.length)),
    )
    .toEqual([3])
  // Still the one call from the first round: this time the three files went out in a single
  // request.
  expect(await asked(page, 'sharing.shareFile')).toHaveLength(1)
})

test('a browser saves every one of many pictures', async () => {
  const page = await open()
  const names: string[] = []
  // Listens before the first save, so no early download is missed. The events reach the test on
  // their own time, hence the poll below, which also compares the order.
  page.on('download', download => names.push(download.suggestedFilename()))
  const saved = await page.evaluate(async () => {
    const files = Array.from({ length: 12 }, (_, index) => `${index}.png`)
    for (const name of files) {
      await window.browserSharing.savePicture({ name, type: 'image/png', bytes: new Uint8Array(1) })
    }
    return files
  })
  await expect.poll(() => names).toEqual(saved)
})
