/** Whole Liu Yao charts a second: notes spread over ten years, cast by date and by number. */
import { LiuYao, LiuYaoSetting } from '../src/engines/liuyao'

const COUNT = 20_000

export async function run(report: (name: string, value: string) => void): Promise<void> {
  const cast = (mode: number) => {
    const started = performance.now()
    for (let i = 0; i < COUNT; i++) {
      const year = 2015 + Math.floor(i / (COUNT / 10))
      const setting = LiuYaoSetting.withDateTimeAndType(year, (i % 12) + 1, (i % 28) + 1, i % 24, 30)
      setting._qiGuaMode = mode
      setting.baoShu = 123456
      LiuYao.core(setting)
    }
    return `${Math.round((COUNT / (performance.now() - started)) * 1000).toLocaleString('en')} charts/s`
  }
  cast(0)
  report('liuyao, by date', cast(0))
  report('liuyao, by number', cast(1))
}
