/** Judges each heaven branch of a cast chart: by the season, by its seat, and by the general that rides it. */
import { BRANCHES, type Branch, branchIndex, growthStage, stemIndex } from '../../calendar'
import { BRANCH_PHASES, type LiuRenPhase, LiurenConstant, STEM_PHASES } from './constant'
import { GENERAL_PHASES, GENERALS } from './generals'
import { enumeration } from './members'
import { LiuRenResult } from './result'

/** 天时: strength by the month. */
export const TianShi = enumeration('TianShi', { wang: '旺', xiang: '相', xiu: '休', qiu: '囚', si: '死' })
export type TianShi = (typeof TianShi)[keyof typeof TianShi]
/** 地利: strength by the seat on the earth plate. */
export const DiLi = enumeration('DiLi', { de: '得地', xian: '落陷' })
export type DiLi = (typeof DiLi)[keyof typeof DiLi]
/** 人和: harmony with the general. */
export const RenHe = enumeration('RenHe', { shenghe: '生合', neizhan: '内战', waizhan: '外战' })
export type RenHe = (typeof RenHe)[keyof typeof RenHe]
/** What one phase (我) and another do to each other. */
export const WXAction = enumeration('WXAction', {
  shengwo: '生我',
  wosheng: '我生',
  kewo: '克我',
  woke: '我克',
  bihe: '比合',
})
export type WXAction = (typeof WXAction)[keyof typeof WXAction]

/** One heaven branch of a chart. */
export interface Jiang {
  readonly name: Branch
  /** The earth branch under it. */
  readonly dipanZhi: Branch
  /** The heaven branch above the earth branch of its own name. */
  readonly shangShen: Branch
  readonly diLi: DiLi
  /** What it does to the earth branch under it. */
  readonly wxAction: WXAction
  readonly renHe: RenHe
  readonly tianShi: TianShi
}

export class LRPanInfo {
  riGan = ''
  riZhi = ''
  siZhu: readonly string[] = []
  tianPan: readonly Branch[] = []
  diPan: readonly Branch[] = []
  tianJiang: readonly string[] = []
  /** In the order of the earth branches from 子 on. */
  readonly jiangList: Jiang[] = []

  /** Fills the model from a chart, the last one cast unless another is given. */
  formPaiPanReslut({ siZhu, tianPan, tianJiang }: LiuRenResult = LiuRenResult): void {
    this.siZhu = siZhu
    this.tianPan = tianPan
    this.tianJiang = tianJiang
    this.riGan = siZhu[4]
    this.riZhi = siZhu[5]
    this.diPan = BRANCHES
    const records = tianPan.map((name, index) => ({
      name,
      dipanZhi: this.diPan[index],
      shangShen: tianPan[this.diPan.indexOf(name)],
      tianShi: this.getTianShi(name),
      diLi: this.getDiLi(name),
      wxAction: this.getAtcionByWX(this.getGZWX(name), this.getGZWX(this.diPan[index])),
      renHe: this.getRenHe(name),
    }))
    this.jiangList.push(...records)
  }

  /** What the first phase does to the second. */
  getAtcionByWX(a: LiuRenPhase, b: LiuRenPhase): WXAction {
    return ACTIONS[LiurenConstant.WXShengKe(a, b)]
  }

  /** The phase of a branch or a stem. */
  getGZWX(text: string): LiuRenPhase {
    const phase = BRANCH_PHASES[branchIndex(text)] ?? STEM_PHASES[stemIndex(text)]
    if (phase === undefined) throw new RangeError(`「${text}」既非地支，也非天干`)
    return phase
  }

  getTianShi(branch: Branch): TianShi {
    return BY_MONTH[this.getAtcionByWX(this.getGZWX(this.siZhu[3]), this.getGZWX(branch)).name]
  }

  getDiLi(branch: Branch): DiLi {
    const seat = this.diPan[this.tianPan.indexOf(branch)]
    const stage = growthStage(YANG_STEMS[this.getGZWX(branch)], seat, 'water')
    return STRONG_STAGES.includes(stage) ? DiLi.de : DiLi.xian
  }

  getRenHe(branch: Branch): RenHe {
    const general = GENERALS.indexOf(this.tianJiang[this.tianPan.indexOf(branch)])
    const action = this.getAtcionByWX(GENERAL_PHASES[general], this.getGZWX(branch))
    if (action === WXAction.woke) return RenHe.waizhan
    return action === WXAction.kewo ? RenHe.neizhan : RenHe.shenghe
  }
}

const ACTIONS = {
  1: WXAction.woke,
  [-1]: WXAction.kewo,
  2: WXAction.wosheng,
  [-2]: WXAction.shengwo,
  0: WXAction.bihe,
}

/** By what the month does to the branch. */
const BY_MONTH: Readonly<Record<WXAction['name'], TianShi>> = {
  bihe: TianShi.wang,
  wosheng: TianShi.xiang,
  shengwo: TianShi.xiu,
  kewo: TianShi.qiu,
  woke: TianShi.si,
}

/** The branches of a phase, yin ones too, grow like its yang stem; those of earth like water. */
const YANG_STEMS = '庚甲戊壬丙'
const STRONG_STAGES = ['长生', '冠带', '临官', '帝旺']
