/** The lines of text around the table of pillars. */
import { ANIMALS, branchIndex, ELEMENTS, type JieQi } from '../../calendar'
import type { Note } from '../../notes'
import type { Line } from '../frame'
import type { BaziChart } from './chart'

export function personLine(name: string, { isMale, pillars }: BaziChart): string {
  const animal = ANIMALS[branchIndex(pillars[0][1])]
  return `${name.trim() || '匿名'}        ${isMale ? '男' : '女'}       生肖：${animal}`
}

export const dateLine = (note: Note, { isTrueSolar }: BaziChart): string =>
  note.getDateStr({ format: 2 }) + (isTrueSolar ? ' (真太阳)' : '')

/** What the unfolded header adds. */
export function birthLines(note: Note, { lunar, isTrueSolar }: BaziChart): string[] {
  const lunarDay = `${lunar.getMonthInChinese()}月${lunar.getDayInChinese()}`
  return [
    isTrueSolar && `钟表时间：${note.getDateStr({ format: 1, tryUseSunDate: false })}`,
    `农历时间：${lunar.getYear()}年${lunarDay} ${lunar.getTimeZhi()}时`,
    isTrueSolar && `出生地点：${note.getDateLocalShortName()}`,
    `节气时间：${termText(lunar.getPrevJieQi())} - ${termText(lunar.getNextJieQi())}`,
  ].filter(line => line !== false)
}

const termText = (term: JieQi): string =>
  `${term.getName()}${term.getSolar().month}月${term.getSolar().day}日`

export const palacesLine = ({ bodyPalace, lifePalace, conception }: BaziChart): string =>
  `身宫：${bodyPalace}   命宫：${lifePalace}   胎元：${conception}`

export function luckStartLine({ untilLuck: { years, months, days } }: BaziChart): string {
  const part = (count: number, unit: string) => (count === 0 ? '' : `${count}${unit}`)
  return `起运：出生${part(years, '年')}${part(months, '个月')}${part(days, '天')}后开始起运`
}

export const elementsLine = ({ elementCounts }: BaziChart): Line =>
  ELEMENTS.map(element => ({ text: `${element}：${elementCounts.get(element)}`, color: element }))
