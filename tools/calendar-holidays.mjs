// Writes src/calendar/generated/holidays.ts, the statutory holidays and make-up working days.
// Usage: node tools/calendar-holidays.mjs FOLDER, the folder of the unpacked npm package "holiday-calendar" (MIT).
import { readFile, writeFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import { createServer } from 'vite'

const [FIRST_DAY, LAST_DAY] = ['2001-12-29', '2025-10-11']
const folder = process.argv[2]
if (!folder) throw new Error('Name the folder of the npm package "holiday-calendar".')

const vite = await createServer({ server: { middlewareMode: true }, appType: 'custom', logLevel: 'error' })
const { Lunar, LunarYear, HolidayUtil } = await vite.ssrLoadModule('/src/calendar/index.ts')

/** The data's names, and the main day of each holiday in a year. */
const HOLIDAYS = [
  [/国庆.*中秋|中秋.*国庆/, '国庆中秋', year => `${year}1001`],
  [/元旦/, '元旦节', year => `${year}0101`],
  [/春节/, '春节', year => compact(Lunar.fromYmd(year, 1, 1).solar)],
  [/清明/, '清明节', year => compact(LunarYear.fromYear(year).terms.moments.get('清明'))],
  [/劳动/, '劳动节', year => `${year}0501`],
  [/端午/, '端午节', year => compact(Lunar.fromYmd(year, 5, 5).solar)],
  [/中秋/, '中秋节', year => compact(Lunar.fromYmd(year, 8, 15).solar)],
  [/国庆/, '国庆节', year => `${year}1001`],
  [/抗战/, '抗战胜利日', year => `${year}0903`],
]
const compact = solar => solar.toYmd().replaceAll('-', '')

/**
 * Where the package differs from the government's notices: a record to put in place of the day's, or nothing for an
 * ordinary day. Without a make-up day a holiday has no more weekdays off than the law gives it.
 */
const CORRECTIONS = {
  20030102: undefined,
  20030103: undefined,
  20040102: undefined,
  20040103: undefined,
  20071229: '0020080101',
  20071230: '0120080101',
  20071231: '0120080101',
  20080504: '3020080501',
  20080607: '4120080608',
  20080913: '5120080914',
  20090104: '0020090101',
  20090927: '7020091001',
  20111231: '0020120101',
  20150104: '0020150101',
  20160402: undefined,
  20180616: undefined,
  20180922: undefined,
  20200202: '1120200125',
}

const records = Object.entries(CORRECTIONS).flatMap(([day, record]) => (record ? [day + record] : []))
for (let year = Number(FIRST_DAY.slice(0, 4)); year <= Number(LAST_DAY.slice(0, 4)); year++) {
  const { dates } = JSON.parse(await readFile(resolve(folder, `data/CN/${year}.json`), 'utf8'))
  const isJoint = dates.some(({ name }) => HOLIDAYS[0][0].test(name))
  for (const { date, name, type } of dates) {
    if (date < FIRST_DAY || date > LAST_DAY || date.replaceAll('-', '') in CORRECTIONS) continue
    const found = HOLIDAYS.find(([pattern]) => pattern.test(name))
    if (!found) throw new Error(`Unknown holiday ${name} on ${date}.`)
    // The make-up days of a joint holiday belong to both.
    const [, holiday, mainDay] = isJoint && found[1] === '国庆节' ? HOLIDAYS[0] : found
    // A New Year holiday can begin in December.
    const mainYear = Number(date.slice(0, 4)) + (date.slice(5, 7) === '12' ? 1 : 0)
    const work = type === 'transfer_workday' ? '0' : '1'
    const place = HolidayUtil.namesInUse.indexOf(holiday)
    records.push(`${date.replaceAll('-', '')}${place}${work}${mainDay(mainYear)}`)
  }
}
await vite.close()

await writeFile(
  new URL('../src/calendar/generated/holidays.ts', import.meta.url),
  `/** Made by tools/calendar-holidays.mjs: 18 digits a day, in ascending order; see holidays.ts. */
export const HOLIDAY_RECORDS =
  '${records.sort().join('')}'
`,
)
