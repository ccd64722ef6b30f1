/** What the classics have on this very lesson: 直指, 集应钤 and the cases. */
import type { ReactNode } from 'react'
import { LoadedView, useLoaded } from '../../../ui'
import { Paragraphs } from '../../frame'
import type { LiurenChart } from '../chart'
import type { LiurenProps } from '../options'
import { type DayTexts, dayTexts } from '../texts'
import styles from './help.module.css'
import { bookLines, casesOf, commentaryLines } from './lesson-texts'

export const CommentaryPage = ({ chart }: LiurenProps) => (
  <OfDay chart={chart}>
    {texts => <Paragraphs lines={commentaryLines(texts.lessons[chart.lesson.upper])} />}
  </OfDay>
)

export const OldBookPage = ({ chart }: LiurenProps) => (
  <OfDay chart={chart}>{texts => <Paragraphs lines={bookLines(texts.lessons[chart.lesson.upper])} />}</OfDay>
)

export const CasesPage = ({ chart }: LiurenProps) => (
  <OfDay chart={chart}>
    {texts => {
      const cases = casesOf(texts, chart)
      if (cases.length === 0) return <p className={styles.none}>此课暂无相似案例</p>
      return cases.map(({ title, diagram, commentary }) => (
        <article key={title} className={styles.case}>
          <h3>{title}</h3>
          <pre className={styles.diagram}>{diagram}</pre>
          <Paragraphs lines={commentary} />
        </article>
      ))
    }}
  </OfDay>
)

/** The texts of another day, to which the chart has been stepped meanwhile, are never shown. */
function OfDay(props: { readonly chart: LiurenChart; readonly children: (texts: DayTexts) => ReactNode }) {
  const { chart } = props
  const { day } = chart.lesson
  const { data, failure, reload } = useLoaded(() => dayTexts(chart), [day])
  return (
    <div className={styles.page}>
      <LoadedView data={data?.day === day ? data : undefined} failure={failure} onRetry={reload}>
        {props.children}
      </LoadedView>
    </div>
  )
}
