/**
 * Casts the hexagram of a note. Its lines come from the clock time, the number or the user's hand, as in the notes list.
 * Pillars, void branches, gods and spirits are those of the moment shown: at a place, of true solar time.
 */
import { LiuYao, LiuYaoSetting } from '../../engines/liuyao'
import { liuyaoSetting, momentOf, type Note, wayWord } from '../../notes'

export interface LiuYaoChart {
  readonly reading: LiuYao
  readonly isTrueSolar: boolean
  /** How the lines came about. */
  readonly method: string
}

export function castChart(note: Note, lateHourStaysToday: boolean): LiuYaoChart {
  const clock = momentOf(note.PaipanTypeDate)
  if (!clock) throw new Error('The note has no moment')
  const dayRule = { _dayGanZhiSet: lateHourStaysToday ? 2 : 1 }
  const cast = LiuYao.core(Object.assign(liuyaoSetting(note), dayRule))
  const trueSolar = note.getRealSunDateTime()
  const method = wayWord(note)
  if (!trueSolar) return { reading: cast, isTrueSolar: false, method }
  const setting = Object.assign(new LiuYaoSetting(trueSolar), dayRule, { clockTime: clock }, linesOf(cast))
  return { reading: LiuYao.core(setting), isTrueSolar: true, method }
}

/** The lines of a cast, for another cast with the same ones. */
function linesOf({ benGuaLiuYaoAs, dongYao }: LiuYao): Partial<LiuYaoSetting> {
  const [yiYao, erYao, sanYao, siYao, wuYao, liuYao] = benGuaLiuYaoAs.map(
    (image, line) => (image === '—' ? 0 : 1) + (dongYao[line] ? 2 : 0),
  )
  return { _qiGuaMode: 2, yiYao, erYao, sanYao, siYao, wuYao, liuYao }
}
