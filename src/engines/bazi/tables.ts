/** The calendar's vocabulary under the names that the four-pillars school uses, and the school's short names. */
import {
  BRANCHES,
  growthStage,
  isYang,
  LunarUtil,
  naYin,
  PAIRS,
  STEMS,
  type Table,
  tenGod,
  voidBranches,
} from '../../calendar'
import { luckSpirits } from './luck-spirits'

const table = (keys: readonly string[], value: (key: string) => string): Table =>
  Object.fromEntries(keys.map(key => [key, value(key)]))

export const BaZiMap = {
  GAN_WU_XING: LunarUtil.ganWuXing,
  ZHI_WU_XING: LunarUtil.zhiWuXing,
  GAN_YIN_YANG: table(STEMS, stem => (isYang(STEMS.indexOf(stem)) ? '阳' : '阴')),
  NA_YIN: LunarUtil.jiaZiNaYin,
  KONG_WANG: table(PAIRS, voidBranches),
  shiShenMingPanMap: LunarUtil.ganShiShen,
  DI_ZHI_CANG_GAN: LunarUtil.zhiCangGan,
  /** The stage of a stem on a branch; earth grows with fire. */
  SHI_ER_ZHANG_SHENG: table(
    STEMS.flatMap(stem => BRANCHES.map(branch => stem + branch)),
    ([stem, branch]) => growthStage(stem, branch),
  ),
}

/** The luck board lists the fire of 戌 before its metal, unlike the natal chart. */
const HIDDEN_STEMS: Table<readonly string[]> = { ...LunarUtil.zhiCangGan, 戌: ['戊', '丁', '辛'] }

const SHORT_NAMES: Table = {
  正官: '官',
  七杀: '杀',
  正财: '财',
  偏财: '才',
  正印: '印',
  偏印: '枭',
  枭神: '枭',
  食神: '食',
  伤官: '伤',
  比肩: '比',
  劫财: '劫',
}

/** Look-ups with which a board annotates natal and luck pillars. */
export const BaziUtil = {
  /** Empty when the text is none of the sixty pairs. */
  getNaYin: naYin,

  /** The ten god of a stem seen from the day stem, empty when one of the two is no stem. */
  computeGanShiShen: tenGod,

  getCangGan: (branch: string): readonly string[] | undefined => HIDDEN_STEMS[branch],

  /** The growth stage of a pillar's stem on its branch. In mode 1 earth grows with water, otherwise with fire. */
  getGanChangSheng(pillar: string, mode: number): string {
    if (pillar.length < 2) throw new Error(`"${pillar}" is no stem and branch`)
    return growthStage(pillar[0], pillar[1], mode === 1 ? 'water' : 'fire')
  },

  getShiShenSimple: (tenGodName: string): string => SHORT_NAMES[tenGodName] ?? tenGodName,

  getYunShenShaList: luckSpirits,
}
