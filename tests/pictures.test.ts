/** The picture of a board shows what the screen shows, in the font that the user has chosen. */
import { afterEach, expect, test } from 'vitest'
import { openChart } from './boards'
import { type Phone, startPhone } from './browser'
import { setPreferences } from './preferences'

const NOTE = {
  PaipanType: 10,
  PaipanTypeDate: [1990, 5, 15, 10, 30],
  PaipanCustomers: [{ name: '李清照', gender: 1 }],
}

let phone: Phone | undefined
afterEach(() => phone?.discard())

/** A line of the board as the screen shows it, and the picture that is taken of the whole board. */
async function takePicture(fontTypeId: number): Promise<{ line: string; picture: string }> {
  const { page } = phone!
  await setPreferences(page, { fontTypeId })
  await openChart(phone!, NOTE)
  const line = page.locator('[data-kind=cycle]')
  await line.waitFor()
  await page.evaluate(() => document.fonts.ready)
  const screen = await line.screenshot({ scale: 'device' })
  await page.getByRole('button', { name: '分享' }).tap()
  const image = page.getByRole('img', { name: '截图' })
  await image.waitFor()
  const picture = await image.evaluate(async (element: HTMLImageElement) => {
    const bytes = new Uint8Array(await (await fetch(element.src)).arrayBuffer())
    return btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''))
  })
  return { line: screen.toString('base64'), picture }
}

/** How much the line differs, of 255, from the place in the picture that is most like it. */
const difference = (line: string, picture: string) =>
  phone!.page.evaluate(
    async images => {
      const [part, whole] = await Promise.all(
        images.map(async image => {
          const bitmap = await createImageBitmap(await (await fetch(`data:image/png;base64,${image}`)).blob())
          const canvas = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!
          canvas.drawImage(bitmap, 0, 0)
          return canvas.getImageData(0, 0, bitmap.width, bitmap.height)
        }),
      )
      // The line reaches to the right edge of the board, or nearly so.
      let least = Number.POSITIVE_INFINITY
      for (let left = whole!.width - part!.width - 40; left <= whole!.width - part!.width; left++) {
        for (let top = 0; top <= whole!.height - part!.height; top++) {
          let sum = 0
          for (let y = 0; y < part!.height && sum < least; y += 7) {
            for (let x = 0; x < part!.width; x += 5) {
              const here = part!.data[(y * part!.width + x) * 4]!
              const there = whole!.data[((top + y) * whole!.width + left + x) * 4]!
              sum += Math.abs(here - there)
            }
          }
          least = Math.min(least, sum)
        }
      }
      return least / (Math.ceil(part!.height / 7) * Math.ceil(part!.width / 5))
    },
    [line, picture],
  )

test('a picture of a board in the Kai font shows it', async () => {
  phone = await startPhone()
  await phone.page.getByRole('tab', { name: '首页' }).waitFor()
  const kai = await takePicture(1)
  const plain = await takePicture(0)
  expect(await difference(kai.line, kai.picture)).toBeLessThan(3)
  expect(await difference(kai.line, plain.picture)).toBeGreaterThan(8)
})
