/** The four pillars of a moment, as the engines hand them on. */
import type { Lunar } from '../../calendar'

/** Stem, branch and both together. */
export type PillarTexts = readonly [stem: string, branch: string, pillar: string]

export interface FourPillars {
  readonly yearGanZhi: PillarTexts
  readonly monthGanZhi: PillarTexts
  readonly dayGanZhi: PillarTexts
  readonly hourGanZhi: PillarTexts
}

/** Whether the hour from 23:00 already belongs to the next day (1) or still to its own (2). */
export type Sect = 1 | 2

/**
 * Year and month change at the moment of their solar term, so that they always make a possible pair. The sect stays
 * set on the moment's eight characters, from which callers read on.
 */
export function fourPillars(lunar: Lunar, sect: Sect): FourPillars {
  const eightChar = lunar.getEightChar()
  eightChar.setSect(sect)
  return {
    yearGanZhi: texts(eightChar.getYear()),
    monthGanZhi: texts(eightChar.getMonth()),
    dayGanZhi: texts(eightChar.getDay()),
    hourGanZhi: texts(eightChar.getTime()),
  }
}

const texts = (pillar: string): PillarTexts => [pillar[0], pillar[1], pillar]
