/** The reasoning of a model, which can be folded away. */
import { RightOutline } from 'antd-mobile-icons'
import { text } from '../../ui'
import { Markdown } from '../../ui/markdown'
import styles from './message.module.css'

export function ThinkingCard(props: {
  readonly reasoning: string
  readonly title: string
  readonly expanded: boolean
  readonly onExpandChanged?: (expanded: boolean) => void
  /** In seconds; 0 is not shown. */
  readonly timeConsumed: number
  readonly done: boolean
}) {
  const { reasoning, title, expanded, timeConsumed, done } = props
  const time = timeConsumed > 0 ? ` (${text('time-consume')} ${timeConsumed.toFixed(1)}s)` : ''
  return (
    <div className={styles.thinking}>
      <button
        type="button"
        className={styles.thinkingHead}
        aria-expanded={expanded}
        onClick={() => props.onExpandChanged?.(!expanded)}
      >
        <RightOutline className={styles.arrow} />
        <span>
          {title}
          {time}
        </span>
        {done ? (
          <span className={styles.caution}>AI娱乐，请勿当真！</span>
        ) : (
          <span className={styles.progress} />
        )}
      </button>
      {expanded && (
        <div className={styles.reasoning}>
          <Markdown data={reasoning} isGrowing={!done} />
        </div>
      )}
    </div>
  )
}
