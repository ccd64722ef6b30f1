/** The picture of each board that a client gets, beside the board on the screen: every text is there, in its place. */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openChart } from './boards'
import { type Phone, startPhone } from './browser'
import { setPreferences } from './preferences'

const SWITCHED_ON = [
  'lrShowKetiHeaderView lrShowDateChageButton lrShowRiChenChangSheng lrShowDungan lrShowMainShensha',
  'lrShowTongDaoLine lrShowDiPan qmShowWangShuaiView qmShowDpBaShenView qmShoRiMaRiKongView qmShowChuanRenView',
  'qmShowDateChageButton zwShowNumLevel bzShowDateChageButton bzShowQimen',
].flatMap(names => names.split(' '))

const SHARED = {
  Title: '今年是否适合换工作',
  PaipanCustomers: [
    { name: '李清照', gender: 0, year: 1996, month: 2, day: 10, hour: 8 },
    { name: '辛弃疾', gender: 1, year: 1990, month: 6, day: 1, hour: 8 },
  ],
}
const BAZI = { ...SHARED, PaipanType: 10, PaipanTypeDate: [1990, 5, 15, 10, 30] }
const LIUREN = { ...SHARED, PaipanType: 0, PaipanTypeDate: [2024, 2, 25, 17, 0], LiuRenYuejiang: 11 }
const LIUYAO = { ...SHARED, PaipanType: 42, PaipanTypeDate: [2024, 5, 20, 14, 30], PaipanTypeBaoshu: 213456 }
const QIMEN = { ...SHARED, PaipanType: 30, PaipanTypeDate: [2024, 8, 15, 10, 30] }
const ZIWEI = { ...SHARED, PaipanType: 20, PaipanTypeDate: [1988, 10, 3, 14, 20] }

let phone: Phone
beforeAll(async () => {
  // So high that every board is whole on it.
  phone = await startPhone({ height: 1600 })
})
afterAll(() => phone.discard())

interface Options {
  readonly preferences?: object
  readonly tab?: string
}

test.each<[string, object, Options?]>([
  ...['竖排带宫格', '竖排-纯文字', '横排-纯文字', '十二宫格', '运移盘', '运移盘2'].map(
    (name, layoutTypeId): [string, object, Options] => [name, LIUREN, { preferences: { layoutTypeId } }],
  ),
  ['六爻 1', LIUYAO],
  ['六爻 2', LIUYAO, { preferences: { lyLayoutTypeId: 1 } }],
  ['奇门', QIMEN],
  ['紫微', ZIWEI],
  ['八字', BAZI],
  ['岑迥八字', { ...BAZI, LiuRenGuirenType: 1 }, { preferences: { bzIsAllLiunian: true } }],
  ['紫微同参', BAZI, { tab: '紫微同参' }],
  ['奇门同参', BAZI, { tab: '奇门同参' }],
])('the picture of %s shows its board', async (_, note, { preferences, tab } = {}) => {
  const { page } = phone
  const switches = Object.fromEntries(SWITCHED_ON.map(name => [name, true]))
  await setPreferences(page, { ...switches, aiButtonOpen: false, ...preferences })
  await openChart(phone, note)
  if (tab) await page.getByRole('tab', { name: tab }).tap()
  await page
    .getByText(/本命: |命主|身宫/)
    .filter({ visible: true })
    .first()
    .waitFor()
  const screen = await boardOnScreen(page)
  await page.getByRole('button', { name: '分享' }).tap()
  await page.getByRole('img', { name: '截图' }).waitFor()
  expect(await differences(page, screen)).toEqual([])
  expect(phone.errors).toEqual([])
})

async function boardOnScreen(page: Page): Promise<string> {
  const clip = await page.evaluate(() => {
    const bar = document.querySelector('[role=tablist]')!.parentElement!
    const frame = bar.previousElementSibling ?? bar.nextElementSibling!.lastElementChild!
    const { x, y, width, height } = frame.firstElementChild!.getBoundingClientRect()
    // Below, the picture has the product's name.
    return { x, y, width, height: height - 15 }
  })
  return (await page.screenshot({ clip })).toString('base64')
}

/** The places, as "x,y", where the shared picture shows something that the screen does not, or the other way round. */
const differences = (page: Page, screen: string): Promise<string[]> =>
  page.evaluate(async source => {
    /** How far the same line may be shifted by rounding, in points of the picture. */
    const SHIFT = 4
    /** By how much the edges of letters may differ in brightness. */
    const EDGE = 48
    /** The side of a place, about a small character's. */
    const PLACE = 24
    const MOST_POINTS = 40

    const onScreen = new Image()
    onScreen.src = `data:image/png;base64,${source}`
    await onScreen.decode()
    const { naturalWidth: width, naturalHeight: height } = onScreen
    /** The green part of the colours: it tells all that boards are written in from their ground. */
    const read = (image: HTMLImageElement) => {
      const context = new OffscreenCanvas(width, height).getContext('2d')!
      context.drawImage(image, 0, 0)
      return context.getImageData(0, 0, width, height).data.filter((_, index) => index % 4 === 1)
    }
    /** The darkest or lightest point around each one. */
    const around = (points: ArrayLike<number>, choose: (...values: number[]) => number) => {
      const along = (from: ArrayLike<number>, step: number) =>
        Uint8Array.from(from, (value, index) => {
          let chosen = value
          for (let shift = -SHIFT; shift <= SHIFT; shift++)
            chosen = choose(chosen, from[index + shift * step] ?? value)
          return chosen
        })
      return along(along(points, 1), width)
    }
    const found = new Map<string, number>()
    const compare = (points: ArrayLike<number>, others: ArrayLike<number>) => {
      const darkest = around(others, Math.min)
      const lightest = around(others, Math.max)
      for (let index = 0; index < points.length; index++) {
        if (points[index] >= darkest[index] - EDGE && points[index] <= lightest[index] + EDGE) continue
        const [x, y] = [index % width, index / width].map(side => Math.floor(side / PLACE) * PLACE)
        found.set(`${x},${y}`, (found.get(`${x},${y}`) ?? 0) + 1)
      }
    }
    const shared = read(document.querySelector<HTMLImageElement>('img[alt=截图]')!)
    const shown = read(onScreen)
    // A weak colour, such as that of every other row, is only seen on the same ground.
    const corner = (height - 1) * width
    if (shared[corner] !== shown[corner]) return ['another ground']
    compare(shared, shown)
    compare(shown, shared)
    return [...found].filter(([, count]) => count > MOST_POINTS).map(([place, count]) => `${place}: ${count}`)
  }, screen)
