/** What stands in a palace of the board, as data: signs with their colours, frames and strength words. */
import type { Stem } from '../../calendar'
import { QMUtil, QMWangShuai } from '../../engines/qimen'
import { type Line, type Run, sign } from '../frame'
import type { QiMenChart } from './chart'
import type { QiMenSwitch } from './options'

export interface Palace {
  /** Nothing when the user wants none to be shown. */
  readonly patterns?: readonly string[]
  /** The hidden stem; on a flying plate with its branch. */
  readonly hidden: Line
  /** The centre's stem where it went with 天禽, and where it lodges for good. */
  readonly lodged?: Sign
  readonly centre?: Sign
  readonly spirit: Run
  readonly earthSpirit?: Run
  readonly star: Sign
  readonly gate: Sign
  readonly heaven: Sign
  readonly earth: Sign
  readonly hasHorse: boolean
  readonly isVoid: boolean
}

export interface Sign {
  readonly run: Run
  /** 值符 and 值使 stand in a frame. */
  readonly isChief?: boolean
  /** 刑 */
  readonly isPunished?: boolean
  /** Each in a place of its own: 墓 绝, 迫 .月旺, 死.月相 */
  readonly strength: readonly string[]
}

const SHOWN_PATTERNS = 2

export function palaceAt(
  { plate, pillars }: QiMenChart,
  key: string,
  switches: Readonly<Record<QiMenSwitch, boolean>>,
): Palace {
  const info = plate.gongInfoMap.get(key)!
  const centreStem = plate.gongInfoMap.get('5')!.diPanGan
  const isTurning = !plate.isFlying
  const isCentre = key === '5'

  /** In the colour of its element, if the user wants that or it is always so. */
  const tint = (run: Run, otherwise?: Run['color'], always = false): Run => ({
    ...run,
    color: (switches.qmShowWuXingColorView || always ? run.color : undefined) ?? otherwise,
  })
  const strength = (words: string): string[] => (switches.qmShowWangShuaiView && words !== '' ? [words] : [])
  // The centre has no branches: its stems are as strong as where it lodges.
  const stemPalace = isCentre ? (plate.isYangdun ? '8' : '2') : key
  const stages = (stem: Stem) =>
    strength(QMWangShuai.getTianGanWS(stemPalace, stem)).flatMap(words => [...words])
  const plateStem = (stem: Stem, isPunished: boolean): Sign => ({
    run: tint({ ...sign(stem), isBold: true }, undefined, stem === plate.shiGan || stem === plate.xunShouGan),
    isPunished,
    strength: isCentre && isTurning ? [] : stages(stem),
  })

  const month = pillars[1][1]
  const star = info.jiuXing.trim()
  const isChiefStar = star === plate.zhiFu || (star === '禽芮' && ['天禽', '天芮'].includes(plate.zhiFu))
  const isChiefGate = info.baMen === plate.zhiShi
  const marksDay = switches.qmShoRiMaRiKongView
  return {
    patterns: switches.qmShowGeJu ? info.geJuList.slice(0, SHOWN_PATTERNS) : undefined,
    hidden: [...info.yinGan].map(text => tint(sign(text), 'label')),
    lodged:
      isTurning && info.tianPanGan === plate.gongInfoMap.get('2')!.diPanGan
        ? { run: tint(sign(centreStem), 'label'), strength: stages(centreStem) }
        : undefined,
    centre:
      isTurning && key === '2' ? { run: tint(sign(centreStem)), strength: stages(centreStem) } : undefined,
    spirit: tint(
      { text: info.baShen, color: QMUtil.BashenWX[info.baShen], isBold: true },
      info.baShen === '值符' ? 'red' : undefined,
    ),
    earthSpirit: switches.qmShowDpBaShenView
      ? tint({ text: info.dpBaShen, color: QMUtil.BashenWX[info.dpBaShen] }, 'label')
      : undefined,
    star: {
      run: tint({ text: star, color: QMUtil.JiuXingWX[star], isBold: true }, undefined, isChiefStar),
      isChief: isChiefStar,
      strength: strength(QMWangShuai.getJiuXingWS(key, month, star)),
    },
    gate: {
      run: tint(
        { text: info.baMen, color: QMUtil.BaMenWX[info.baMen], isBold: true },
        undefined,
        isChiefGate,
      ),
      isChief: isChiefGate,
      strength: strength(QMWangShuai.getBaMenWS(key, month, info.baMen)).flatMap(words =>
        words.startsWith('迫') ? ['迫', words.slice(1)] : [words],
      ),
    },
    heaven: plateStem(info.tianPanGan, info.isTianPanJiXing),
    earth: plateStem(info.diPanGan, info.isDiPanJiXing),
    hasHorse: marksDay ? QMUtil.getStarMaGW(pillars[2]) === Number(key) : info.isShiMa,
    isVoid: marksDay ? QMUtil.getXunkongGW(pillars[2]).includes(Number(key)) : info.isShiKong,
  }
}
