/** The record of each palace: what the plates put there, and the marks and patterns that follow from it. */
import { branchIndex, type Pillar, type Table, triad, voidBranches } from '../../calendar'
import type { Plates } from './plates'

export interface QiMenGongInfo {
  /** "1" to "9". */
  readonly gongWei: string
  readonly tianPanGan: string
  readonly diPanGan: string
  /** The hidden stem; on the flying plate a pair such as 乙丑. */
  readonly yinGan: string
  readonly jiuXing: string
  readonly dpBaShen: string
  readonly baMen: string
  readonly baShen: string
  /** The stem of heaven or earth suffers 击刑 here. */
  readonly isTianPanJiXing: boolean
  readonly isDiPanJiXing: boolean
  /** Names of the patterns that stems of heaven make over stems of earth. */
  readonly geJuList: readonly string[]
  /** Horse star and void of the hour and of the day. */
  readonly isShiMa: boolean
  readonly isShiKong: boolean
  readonly isRiMa: boolean
  readonly isRiKong: boolean
}

/** The palaces of the branches 子 to 亥. */
const BRANCH_PALACES = [1, 8, 8, 3, 4, 4, 9, 2, 2, 7, 6, 6]
const palaceOfBranch = (branch: string): number => BRANCH_PALACES[branchIndex(branch)] ?? -1

/** The palaces of the two void branches of the pillar's decade. */
export const getXunkongGW = (pillar: Pillar): number[] => [
  ...new Set([...voidBranches(pillar)].map(palaceOfBranch)),
]

const HORSES = triad('寅申亥巳')
/** The palace of the horse star of the pillar's branch, −1 when it has none. */
export const getStarMaGW = (pillar: Pillar): number => palaceOfBranch(HORSES[branchIndex(pillar.slice(1))])

/** The stems that suffer 击刑, by palace. */
const PUNISHED_STEMS = ['', '', '己', '戊', '壬癸', '', '', '', '庚', '辛']
const isPunished = (palace: number, stem: string): boolean =>
  stem !== '' && PUNISHED_STEMS[palace].includes(stem)

const PATTERN_EARTH_STEMS = '乙丙丁戊己庚辛壬癸'
/** Patterns by the stem of heaven; each row goes through the stems of earth in the order above. */
const PATTERNS: Table = {
  乙: '日奇伏吟 奇仪顺遂 奇仪相佐 利阴害阳 日奇入墓 日奇被刑 青龙逃走 日奇天罗 日奇地网',
  丙: '日月并行 月奇悖师 星奇朱雀 飞鸟跌穴 火悖入刑 荧入太白 月奇相合 火入天网 月奇地网',
  丁: '玉女生奇 星随月转 星奇伏吟 青龙转光 火入勾陈 星奇受阻 朱雀入狱 奇仪相合 朱雀投江',
  戊: '青龙合会 青龙返首 青龙耀明 青龙伏吟 贵人入狱 值符飞宫 青龙折足 青龙天牢 青龙华盖',
  己: '地户逢星 火悖地户 朱雀入墓 犬遇青龙 地户逢鬼 刑格反名 游魂入墓 地网高张 地刑玄武',
  庚: '太白逢星 太白入荧 金屋藏娇 值符伏宫 官府刑格 太白同宫 白虎干格 移荡之格 反吟大格',
  辛: '白虎猖狂 干合悖师 狱神得奇 困龙被伤 入狱自刑 白虎出力 伏吟天庭 凶蛇入狱 天牢华盖',
  壬: '小蛇得势 水蛇入火 干合蛇刑 小蛇化龙 反吟蛇刑 太白擒蛇 螣蛇相缠 天狱自刑 幼女奸淫',
  癸: '华盖逢星 华盖悖师 螣蛇夭矫 天乙合会 华盖地户 太白入网 网盖天牢 复见螣蛇 天网四张',
}
const pattern = (heavenStem: string, earthStem: string): string[] =>
  heavenStem ? [PATTERNS[heavenStem].split(' ')[PATTERN_EARTH_STEMS.indexOf(earthStem)]] : []

/** The nine records by palace text, in the order of the plate. */
export function describePalaces(
  plates: Plates,
  order: readonly number[],
  isFlying: boolean,
  hourPillar: Pillar,
  dayPillar: Pillar,
): Map<string, QiMenGongInfo> {
  const hourVoid = getXunkongGW(hourPillar)
  const dayVoid = getXunkongGW(dayPillar)
  const hourHorse = getStarMaGW(hourPillar)
  const dayHorse = getStarMaGW(dayPillar)
  const centreStem = plates.earthStems.get(5)!

  return new Map(
    order.map(palace => {
      const tianPanGan = plates.heavenStems.get(palace) ?? ''
      const diPanGan = plates.earthStems.get(palace)!
      const star = plates.stars.get(palace)
      // On the turning plate the stem of the centre counts twice more: under palace 2, and over the palace
      // to which 天禽 went with 天芮.
      const holdsCentre = !isFlying && star === '天芮'
      const geJuList = [
        ...pattern(tianPanGan, diPanGan),
        ...(!isFlying && palace === 2 ? pattern(tianPanGan, centreStem) : []),
        ...(holdsCentre ? pattern(centreStem, diPanGan) : []),
      ]
      const info: QiMenGongInfo = {
        gongWei: `${palace}`,
        tianPanGan,
        diPanGan,
        yinGan: plates.hiddenStems.get(palace)!,
        // The empty centre keeps the width of a star's name.
        jiuXing: holdsCentre ? '禽芮' : (star ?? '  '),
        dpBaShen: plates.earthSpirits.get(palace) ?? '',
        baMen: plates.gates.get(palace) ?? '',
        baShen: plates.spirits.get(palace) ?? '',
        isTianPanJiXing: isPunished(palace, tianPanGan),
        isDiPanJiXing: isPunished(palace, diPanGan),
        geJuList,
        isShiMa: hourHorse === palace,
        isShiKong: hourVoid.includes(palace),
        isRiMa: dayHorse === palace,
        isRiKong: dayVoid.includes(palace),
      }
      return [info.gongWei, info]
    }),
  )
}
