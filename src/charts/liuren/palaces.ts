/** The twelve palaces of the gridded layouts: what the cast put above each earth branch. */
import { BRANCHES, type Branch, growthStage, isYang, STEMS, stemIndex } from '../../calendar'
import type { Run } from '../frame'
import { isOnVoidSeat, type LiurenChart, marksOf } from './chart'
import { placesOfSpirits, ratingOf, spiritsOfCategory } from './spirits'

export interface Palace {
  readonly earth: Branch
  readonly trigram: string
  readonly heaven: Branch
  readonly general: string
  /** By the noble person that was not chosen. */
  readonly otherGeneral: string
  readonly hiddenStem: string
  readonly relation: string
  /** 初, 中 and 末. */
  readonly marks: readonly string[]
  readonly isVoidSeat: boolean
  /** The growth stage of the day's stem. */
  readonly stage: Run
  /** Those of the chosen category, good ones in green before bad ones in red. */
  readonly spirits: readonly Run[]
}

const TRIGRAMS = [...'☵☶☶☳☴☴☲☷☷☱☰☰']

const STAGE_COLORS: Readonly<Record<string, Run['color']>> = {
  长生: 'green',
  冠带: 'green',
  临官: 'green',
  帝旺: 'red',
}

/** From 子 to 亥. */
export function palacesOf(chart: LiurenChart, spiritCategory: string): Palace[] {
  const day = stemIndex(chart.siZhu[4])
  // Here a yin stem grows like its yang partner.
  const growing = STEMS[isYang(day) ? day : day - 1]
  const places = placesOfSpirits(chart)
  const names = spiritsOfCategory(spiritCategory)
  return BRANCHES.map((earth, index) => {
    const heaven = chart.tianPan[index]
    const stage = growthStage(growing, heaven, 'water')
    return {
      earth,
      trigram: TRIGRAMS[index],
      heaven,
      general: chart.tianJiang[index],
      otherGeneral: chart.tianJiang2[index],
      hiddenStem: chart.dunGan[index],
      relation: chart.tianPanLiuQin[index],
      marks: marksOf(chart, heaven),
      isVoidSeat: isOnVoidSeat(chart, heaven),
      stage: { text: stage, color: STAGE_COLORS[stage] ?? 'label' },
      spirits: names
        .filter(name => places.get(name) === heaven)
        .map(text => ({ text, color: ratingOf(text) < 0 ? 'red' : 'green' })),
    }
  })
}
