/** How long the calendar takes, and how much of it a phone has to load. */
import { resolve } from 'node:path'
import { gzipSync } from 'node:zlib'
import { build } from 'vite'
import { HolidayUtil, LunarYear, loadAlmanac, Solar, SolarMonth } from '../src/calendar'

/** Microseconds for one run, the middle of several rounds. */
function measure(runs: number, work: (i: number) => unknown): number {
  const rounds = Array.from({ length: 7 }, () => {
    const start = performance.now()
    for (let i = 0; i < runs; i++) work(i)
    return ((performance.now() - start) * 1000) / runs
  })
  return rounds.sort((a, b) => a - b)[3]
}

/** The 42 days that a page of the calendar shows. */
function monthPage(year: number, month: number): string[] {
  const first = Solar.fromYmd(year, month, 1)
  return Array.from({ length: 42 }, (_, i) => {
    const day = first.nextDay(i - first.getWeek())
    const lunar = day.getLunar()
    const names = [
      ...day.getFestivals(),
      ...day.getOtherFestivals(),
      ...lunar.getFestivals(),
      lunar.getJieQi(),
    ]
    return [lunar.getDayInChinese(), ...names, HolidayUtil.getHoliday(day.toYmd())].join(' ')
  })
}

export async function run(report: (name: string, value: string) => void): Promise<void> {
  await loadAlmanac()
  let year = 1000
  report(
    'a new lunar year, its months',
    `${(measure(200, () => LunarYear.fromYear(year++)) / 1000).toFixed(2)} ms`,
  )
  const withTerms = measure(200, () => LunarYear.fromYear(year++).terms) / 1000
  report('a new lunar year with the moments of its 31 terms', `${withTerms.toFixed(2)} ms`)
  const pillars = measure(20000, i =>
    Solar.fromYmdHms(2024, 5, (i % 28) + 1, i % 24, 0, 0)
      .getLunar()
      .getBaZi(),
  )
  report('a moment to its four pillars, in a known year', `${pillars.toFixed(1)} µs`)
  const page = measure(100, i => monthPage(2024, (i % 12) + 1)) / 1000
  report('a month page: 42 days with festivals, terms and holidays', `${page.toFixed(2)} ms`)
  report('the days of a month', `${measure(1000, () => new SolarMonth(2024, 5).getDays()).toFixed(1)} µs`)

  const bundle = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      target: 'es2022',
      rolldownOptions: {
        input: resolve('src/calendar/index.ts'),
        preserveEntrySignatures: 'strict',
      },
    },
  })
  for (const part of 'output' in bundle ? bundle.output : []) {
    if (part.type !== 'chunk') continue
    const size = (bytes: number) => `${(bytes / 1024).toFixed(1)} kB`
    const code = Buffer.from(part.code)
    const name = part.isEntry ? 'calendar, loaded at once' : `${part.name}, loaded when needed`
    report(name, `${size(code.length)}, compressed ${size(gzipSync(code).length)}`)
  }
}
