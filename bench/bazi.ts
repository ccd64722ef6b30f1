/** Whole natal charts a second: births spread over a century, and births of one year. */
import { BaZi, BaZiSetting } from '../src/engines/bazi'

const COUNT = 20_000

export async function run(report: (name: string, value: string) => void): Promise<void> {
  const cast = (year: (index: number) => number) => {
    const started = performance.now()
    for (let i = 0; i < COUNT; i++) {
      const moment = {
        year: year(i),
        month: (i % 12) + 1,
        day: (i % 28) + 1,
        hour: i % 24,
        minute: 30,
        second: 0,
      }
      BaZi.fromSetting(BaZiSetting.fromDateType(moment))
    }
    return `${Math.round((COUNT / (performance.now() - started)) * 1000).toLocaleString('en')} charts/s`
  }
  cast(() => 2000)
  report(
    'bazi, births of a century',
    cast(index => 1920 + ((index * 37) % 100)),
  )
  report(
    'bazi, births of one year',
    cast(() => 1990),
  )
}
