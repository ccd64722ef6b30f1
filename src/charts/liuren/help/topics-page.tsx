/** Rules of reading by what is asked about: the same for every chart. */
import { CaiYunST, HunYinST, LRPanInfo, type RuleGroup } from '../../../engines/liuren'
import { type Line, Paragraphs } from '../../frame'
import type { LiurenProps } from '../options'
import { ChoiceColumn } from './choice-column'
import styles from './help.module.css'

export function TopicsPage({ chart, choices, view }: LiurenProps) {
  const info = new LRPanInfo()
  info.formPaiPanReslut(chart)
  const topics = [new HunYinST(info), new CaiYunST(info)]
  const topic = topics.find(({ type }) => type.text === choices.topic) ?? topics[0]
  const { leishen, shensha, rules } = topic.getRule()
  return (
    <ChoiceColumn
      label="占类"
      choices={topics.map(({ type }) => type.text)}
      chosen={topic.type.text}
      onChosen={chosen => view.choose({ topic: chosen })}
    >
      {leishen.length > 0 && (
        <>
          <h3 className={styles.band}>主要类神</h3>
          <Paragraphs
            lines={[...groupLines(leishen), ...(shensha ? [[{ text: `神煞：${shensha}` }]] : [])]}
          />
        </>
      )}
      {rules.length > 0 && (
        <>
          <h3 className={styles.band}>应用规则</h3>
          <Paragraphs lines={groupLines(rules)} />
        </>
      )}
    </ChoiceColumn>
  )
}

const groupLines = (groups: readonly RuleGroup[]): Line[] =>
  groups.flatMap(({ title, lines }) => [
    [{ text: title, isBold: true }],
    ...lines.map(text => [{ text: `• ${text}` }]),
  ])
