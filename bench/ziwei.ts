/** How many Zi Wei charts a second, over one year and over births strewn across a century. */
import { addHours, type CivilTime } from '../src/calendar'
import { getZiWeiPan } from '../src/engines/ziwei'

const CHARTS = 12 * 365

export async function run(report: (name: string, value: string) => void): Promise<void> {
  for (const [name, hours] of [
    ['in one year', 2],
    ['across a century', 201],
  ] as const) {
    let moment: CivilTime = { year: 1924, month: 1, day: 1, hour: 0, minute: 30, second: 0 }
    const start = performance.now()
    for (let i = 0; i < CHARTS; i++, moment = addHours(moment, hours)) {
      getZiWeiPan(moment.year, moment.month, moment.day, moment.hour, 30, i % 2 ? '男' : '女', false, i % 3)
    }
    const seconds = (performance.now() - start) / 1000
    report(`Zi Wei charts ${name}`, `${Math.round(CHARTS / seconds)} a second`)
  }
}
