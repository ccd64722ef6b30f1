/** Casts a Da Liu Ren chart: eight pillar numbers and a month's general become a complete lesson. */
import {
  BRANCH_ELEMENTS,
  BRANCHES,
  type BranchIndex,
  branchAt,
  decadeIndex,
  isYang,
  modulo,
  pairAt,
  pillarOf,
  STEM_ELEMENTS,
  STEMS,
  type StemIndex,
  VOID_BRANCHES,
} from '../../calendar'
import { BRANCH_PHASES, LiurenConstant, type RelationCode, STEM_PHASES } from './constant'
import { GENERALS, getTianJiangByGuiRen, qiGuiRen } from './generals'
import { layPlate } from './plate'
import { type Decade, type LiuRenResult, publish } from './result'
import { getSanChuan } from './transmissions'

/** Where a cast reads the user's rule; the device's preferences serve. */
export interface LiuRenSettings {
  getBool(key: 'lrXinmaoFuyinYongxing'): boolean | undefined
}

export class Paipan {
  constructor(private readonly settings: LiuRenSettings) {}

  /**
   * Casts a chart, returns it and publishes it as `LiuRenResult`. `siZhu` holds stem and branch of year, month, day
   * and hour; `yueJiang` is the month's general. `guiRenType` is the school of the noble person (0 甲戊庚牛羊, else
   * 甲羊戊庚牛), `guiRenMethod` takes the day noble (1), the night noble (2) or goes by the hour `shiZhi`, and
   * `sheHaiType` decides 涉害 by 孟 and 仲 (0) or by depth.
   */
  norva(
    siZhu: readonly number[],
    yueJiang: BranchIndex | null | undefined,
    guiRenType: number,
    guiRenMethod: number,
    shiZhi: BranchIndex,
    sheHaiType: number,
  ): LiuRenResult {
    if (siZhu?.length !== 8) throw new Error('排盘参数错误: siZhu == null || siZhu.length != 8')
    if (!isIndex(yueJiang, 12))
      throw new Error('排盘参数错误: yueJiang == null || yueJiang <0 || yueJiang > 11')
    checkPillars(siZhu)

    const [dayStem, dayBranch, , hourBranch] = siZhu.slice(4)
    const plate = layPlate(dayStem, dayBranch, modulo(yueJiang - hourBranch, 12))
    const { tianPan, lessons } = plate
    const sanChuan = getSanChuan(plate, {
      sheHaiType,
      xinmaoFuyinYongxing: this.settings.getBool('lrXinmaoFuyinYongxing') ?? false,
    })
    const [noble, otherNoble] = qiGuiRen(dayStem, guiRenType, shiZhi, guiRenMethod)
    const tianJiang = getTianJiangByGuiRen(tianPan, noble).map(general => GENERALS[general])
    const generalOf = (branch: BranchIndex) => tianJiang[tianPan.indexOf(branch)]
    // The decade's head hides 甲 and the branches after it the next stems; the last two get none.
    const hiddenStem = (branch: BranchIndex) => STEMS[modulo(dayStem + branch - dayBranch, 12)] ?? '〇'
    const relative = (branch: BranchIndex) =>
      RELATIVES[LiurenConstant.WXShengKe(STEM_PHASES[dayStem], BRANCH_PHASES[branch])]
    /** The lessons as texts, where the day's stem stands for the branch on which it lodges. */
    const siKe = <T>(stems: readonly T[], branches: readonly T[]) =>
      lessons.flatMap(({ lower, upper }, index) => [
        index === 0 ? stems[dayStem] : branches[lower],
        branches[upper],
      ])

    const result: LiuRenResult = {
      siZhu: siZhu.map((value, position) => (position % 2 ? BRANCHES : STEMS)[value]),
      yueJiang: BRANCHES[yueJiang],
      tianPan: tianPan.map(branchAt),
      tianJiang,
      tianJiang2: getTianJiangByGuiRen(tianPan, otherNoble).map(general => GENERALS[general]),
      tianPanLiuQin: tianPan.map(branch => relative(branch).name),
      siKe: siKe(STEMS, BRANCHES),
      siKeWuXing: siKe(STEM_ELEMENTS, BRANCH_ELEMENTS),
      siKeTianJiang: lessons.map(lesson => generalOf(lesson.upper)),
      sanChuan: sanChuan.map(branchAt),
      sanChuanDunGan: sanChuan.map(hiddenStem),
      sanChuanLiuQin: sanChuan.map(branch => relative(branch).short),
      sanChuanTianJiang: sanChuan.map(generalOf),
      dunGan: tianPan.map(hiddenStem),
      xunShou: getXunShou(dayStem, dayBranch),
    }
    publish(result)
    return result
  }
}

/** 六亲: what a branch is to the day's stem. */
const RELATIVES: Readonly<Record<RelationCode, { readonly name: string; readonly short: string }>> = {
  1: { name: '妻财', short: '财' },
  [-1]: { name: '官鬼', short: '官' },
  2: { name: '子女', short: '子' },
  [-2]: { name: '父母', short: '父' },
  0: { name: '兄弟', short: '兄' },
}

function getXunShou(dayStem: StemIndex, dayBranch: BranchIndex): Decade {
  const decade = decadeIndex(pillarOf(dayStem, dayBranch))
  return [pairAt(decade * 10), VOID_BRANCHES[decade], (decade * 10 + 3) % 12]
}

const isIndex = (value: number | null | undefined, count: number): value is number =>
  Number.isInteger(value) && value! >= 0 && value! < count

const PILLARS = ['年', '月', '日', '时']

/** Refuses numbers that are no stem or branch, and a day that is not among the sixty. */
function checkPillars(siZhu: readonly number[]): void {
  siZhu.forEach((value, position) => {
    const [kind, count] = position % 2 ? (['支', 12] as const) : (['干', 10] as const)
    if (!isIndex(value, count))
      throw new Error(`排盘参数错误: ${PILLARS[position >> 1]}${kind} ${value} 不在 0 至 ${count - 1} 之间`)
  })
  const [dayStem, dayBranch] = siZhu.slice(4)
  if (isYang(dayStem) !== isYang(dayBranch))
    throw new Error(`排盘参数错误: 日柱 ${pillarOf(dayStem, dayBranch)} 不在六十甲子之内`)
}
