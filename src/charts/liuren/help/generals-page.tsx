/** The twelve generals as images: above the day's stem and branch, and above each earth branch. */
import { BRANCHES } from '../../../calendar'
import { GENERAL_NAMES } from '../../../engines/liuren'
import { LoadedView, useLoaded } from '../../../ui'
import { type Line, Paragraphs } from '../../frame'
import type { LiurenChart } from '../chart'
import type { LiurenProps } from '../options'
import { type GeneralTexts, generalTexts } from '../texts'
import styles from './help.module.css'

export function GeneralsPage({ chart }: LiurenProps) {
  const { data, failure, reload } = useLoaded(generalTexts)
  return (
    <div className={styles.page}>
      <LoadedView data={data} failure={failure} onRetry={reload}>
        {texts => <Paragraphs lines={generalLines(chart, texts)} />}
      </LoadedView>
    </div>
  )
}

function generalLines(chart: LiurenChart, { guishenJialin, guishen }: GeneralTexts): Line[] {
  const [aboveStem, , aboveBranch] = chart.siKeTianJiang
  const line = (general: string, place: string): Line => {
    const name = GENERAL_NAMES[general]
    const byOldName = guishen[`${name}加${place}`]
    return [
      { text: `${name}：`, isBold: true },
      { text: (guishenJialin[`${name}临${place}`] ?? '') + (byOldName ? `加${place}${byOldName}` : '') },
    ]
  }
  return [
    [{ text: '• 《六壬大全·神将释》', isBold: true, color: 'strong' }],
    line(aboveStem, '日辰'),
    line(aboveBranch, '日辰'),
    ...BRANCHES.map((branch, index) => line(chart.tianJiang[index], branch)),
  ]
}
