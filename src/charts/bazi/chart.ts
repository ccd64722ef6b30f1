/** Casts the chart of a note: all that the board shows apart from what is selected on it. */
import { type Lunar, LunarUtil, type Pillar, type Stem } from '../../calendar'
import { BaZi, BaZiSetting, BaZiShenShaUtil } from '../../engines/bazi'
import { momentOf, type Note } from '../../notes'
import { device } from '../../platform'
import { type Luck, luckOf } from './luck'
import type { BaziSchool } from './ten-gods'

export interface BaziChart {
  readonly school: BaziSchool
  readonly isMale: boolean
  /** The birth; its day, hour and lunar date are those of true solar time when the note names a place. */
  readonly lunar: Lunar
  readonly isTrueSolar: boolean
  /** From year to hour. */
  readonly pillars: readonly Pillar[]
  readonly dayStem: Stem
  /** The spirits of each pillar. */
  readonly spirits: readonly (readonly string[])[]
  /** What the school of 莫岑迥 shows in their place: 贵人-丑未. */
  readonly spiritGroups: readonly string[]
  readonly elementCounts: ReadonlyMap<string, number>
  readonly bodyPalace: Pillar
  readonly lifePalace: Pillar
  readonly conception: Pillar
  /** The time from birth to the start of luck. */
  readonly untilLuck: { readonly years: number; readonly months: number; readonly days: number }
  readonly luck: Luck
}

export const baziSchoolOf = (note: Note): BaziSchool => (note.LiuRenGuirenType ? 1 : 0)

/** From 23:00 on a birth belongs to the next day, unless the late hour stays on its own. */
export function castChart(note: Note, lateHourStaysToday: boolean): BaziChart {
  const clock = momentOf(note.PaipanTypeDate)
  if (!clock) throw new Error('The note has no moment of birth')
  const person = note.PaipanCustomers[0]
  if (!person) throw new Error('The note has no person, on whose sex the luck depends')

  const isMale = person.gender === 1
  const trueSolar = note.getRealSunDateTime()
  const setting = BaZiSetting.fromDateType(trueSolar ?? clock, clock)
  setting.sex = isMale ? 1 : 0
  setting.dayGanZhiSet = lateHourStaysToday ? 1 : 0
  const chart = BaZi.fromSetting(setting)
  const school = baziSchoolOf(note)
  const eightChar = chart.lunar.getEightChar()
  const yun = eightChar.getYun(person.gender)
  return {
    school,
    isMale,
    lunar: chart.lunar,
    isTrueSolar: trueSolar !== undefined,
    pillars: chart.baZi,
    dayStem: chart.dayGan,
    spirits: [
      chart.yearGanZhiShenSha,
      chart.monthGanZhiShenSha,
      chart.dayGanZhiShenSha,
      chart.hourGanZhiShenSha,
    ],
    spiritGroups: school === 1 ? spiritGroups(chart, isMale) : [],
    elementCounts: chart.baZiWuXingCount,
    bodyPalace: eightChar.getShenGong(),
    lifePalace: eightChar.getMingGong(),
    conception: eightChar.getTaiYuan(),
    untilLuck: { years: yun.startYear, months: yun.startMonth, days: yun.startDay },
    luck: luckOf(yun, device().clock.civil()),
  }
}

function spiritGroups(chart: BaZi, isMale: boolean): string[] {
  const groups = BaZiShenShaUtil.getHalvoBZShenSha(
    chart.season,
    chart.yearGanZhiNaYin,
    chart.yearZhi,
    chart.monthZhi,
    chart.dayGan,
    chart.dayZhi,
    chart.hourZhi,
    isMale,
    LunarUtil.getXunKong(chart.dayGanZhi),
  )
  return [...groups].map(([name, places]) => `${name}-${places.join('')}`)
}
