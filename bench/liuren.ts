/** How many Liu Ren lessons a second, over all 720 lessons. */
import { Paipan } from '../src/engines/liuren'

const ROUNDS = 40
const paipan = new Paipan({ getBool: () => undefined })

export async function run(report: (name: string, value: string) => void): Promise<void> {
  for (const [sheHaiType, name] of ['涉害 by 孟仲', '涉害 by depth'].entries()) {
    const castAll = () => {
      for (let day = 0; day < 60; day++)
        for (let hour = 0; hour < 12; hour++)
          paipan.norva([0, 0, 2, 2, day % 10, day % 12, hour % 10, hour], 0, 0, 0, hour, sheHaiType)
    }
    castAll()
    const start = performance.now()
    for (let round = 0; round < ROUNDS; round++) castAll()
    const seconds = (performance.now() - start) / 1000
    report(`Liu Ren lessons, ${name}`, `${Math.round((ROUNDS * 720) / seconds)} a second`)
  }
}
