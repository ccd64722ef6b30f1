/** The words of the Zhou Yi on the hexagram and on the one that it changes into. */
import { type LiuYao, loadHexagramTexts } from '../../engines/liuyao'
import { LoadedView, useLoaded } from '../../ui'
import { type Line, Paragraphs } from '../frame'
import styles from './classic-view.module.css'
import type { LiuYaoProps } from './options'

export function ClassicView({ chart }: LiuYaoProps) {
  const texts = useLoaded(async () => {
    await loadHexagramTexts()
    return true
  })
  return (
    <div className={styles.classic}>
      <LoadedView {...texts} onRetry={texts.reload}>
        {() => <Paragraphs lines={classicLines(chart.reading)} />}
      </LoadedView>
    </div>
  )
}

/** Signs that many phones' fonts lack, and the older ones that serve in their place. */
const COMMON_SIGNS: Readonly<Record<string, string>> = { 𬙊: '纆', 𫗧: '餗', 𦈡: '繻' }

function classicLines(reading: LiuYao): Line[] {
  const plain = (text: string): Line => [
    { text: text.replace(/[\u{20000}-\u{3ffff}]/gu, rare => COMMON_SIGNS[rare] ?? rare) },
  ]
  const heading = (text: string): Line => [{ ...plain(text)[0]!, isBold: true }]
  /** Names and texts of the lines stand from the lowest up, and are read from the top. */
  const lines = (names: readonly string[], texts: readonly string[]) =>
    names.map((name, line) => plain(`${name}：${texts[line]}`)).reverse()
  return [
    heading(`本卦卦辞：${reading.benGuaGuaCi}`),
    heading('本卦爻辞'),
    ...lines(reading.benGuaYaoMing, reading.benGuaYaoCi),
    heading(`变卦卦辞：${reading.bianGuaGuaCi}`),
    heading('变卦爻辞'),
    ...lines(reading.bianGuaYaoMing, reading.bianGuaYaoCi),
  ]
}
