/** How many Qi Men plates a second. */
import { addHours, type CivilTime } from '../src/calendar'
import { QiMenPaipan } from '../src/engines/qimen'

const HOURS = 12 * 365
const settings = { getInt: () => undefined }

export async function run(report: (name: string, value: string) => void): Promise<void> {
  for (const [method, name] of ['拆补', '置润', '茅山', '阴盘'].entries()) {
    let moment: CivilTime = { year: 2024, month: 1, day: 1, hour: 0, minute: 30, second: 0 }
    const start = performance.now()
    for (let i = 0; i < HOURS; i++, moment = addHours(moment, 2)) {
      new QiMenPaipan(settings).paipan(
        moment.year,
        moment.month,
        moment.day,
        moment.hour,
        30,
        -1,
        method,
        i % 2,
      )
    }
    const seconds = (performance.now() - start) / 1000
    report(`Qi Men plates by ${name}`, `${Math.round(HOURS / seconds)} a second`)
  }
}
