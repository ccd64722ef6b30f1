/** 遁甲穿壬: what the Liu Ren plate of the moment has above each earth branch, from 子 on. */
import type { Branch } from '../../calendar'
import { GENERAL_NAMES, type LiuRenResult } from '../../engines/liuren'

export interface RingPlace {
  readonly heaven: Branch
  readonly general: string
  /** The month general, which carries the sun. */
  readonly isSun: boolean
}

export const ringPlaces = ({ tianPan, tianJiang, yueJiang }: LiuRenResult): RingPlace[] =>
  tianPan.map((heaven, earth) => ({
    heaven,
    general: GENERAL_NAMES[tianJiang[earth]],
    isSun: heaven === yueJiang,
  }))
