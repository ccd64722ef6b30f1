/** The texts above the board: pillars, ju and chiefs. */
import { QMUtil } from '../../engines/qimen'
import { type Line, type Run, sign } from '../frame'
import type { QiMenChart } from './chart'

/** The stems of day and hour always have the colour of their element. */
export const pillarLines = ({ pillars }: QiMenChart, isColored: boolean): Line[] =>
  pillars.map((pillar, place) => {
    const [stem, branch] = [...pillar].map(sign)
    const plain = ({ text }: Run): Run => ({ text })
    return [
      place > 1 ? { ...stem, isBold: true } : isColored ? stem : plain(stem),
      isColored ? branch : plain(branch),
    ]
  })

const NUMERALS = [...'〇一二三四五六七八九']

export function juLines({ plate }: QiMenChart, isColored: boolean): Line[] {
  const [, , , ju] = plate.panInfo
  const dun = plate.isYangdun ? '阳遁' : '阴遁'
  return [
    [{ text: `旬首：${plate.xunShouText.slice(0, 2)}  ${dun}：${NUMERALS[ju]}局`, color: 'label' }],
    [
      { text: '值符：', color: 'label' },
      { text: plate.zhiFu, color: isColored ? QMUtil.JiuXingWX[plate.zhiFu] : undefined },
      { text: '  值使：', color: 'label' },
      { text: plate.zhiShi, color: isColored ? QMUtil.BaMenWX[plate.zhiShi] : undefined },
    ],
  ]
}
