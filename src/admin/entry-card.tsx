/** One entry of a list: a card to tap, with small texts in its corners and actions that a swipe uncovers. */
import { SwipeAction } from 'antd-mobile'
import type { ReactNode } from 'react'
import { uncovered } from '../ui'
import styles from './console.module.css'

export interface CardAction {
  readonly title: string
  readonly icon: ReactNode
  readonly color: string
  readonly onTap: () => void
}

export function EntryCard(props: {
  readonly onTap: () => void
  readonly avatar?: ReactNode
  readonly topCorner?: ReactNode
  readonly bottomCorner?: ReactNode
  /** Uncovered at the card's end, by a swipe towards its start. */
  readonly action?: CardAction
  /** Uncovered at its start. */
  readonly startAction?: CardAction
  readonly children: ReactNode
}) {
  const actionOf = (action: CardAction | undefined) =>
    action
      ? [
          {
            key: action.title,
            color: action.color,
            text: (
              <span className={styles.action}>
                {action.icon}
                {action.title}
              </span>
            ),
            onClick: uncovered(action.onTap),
          },
        ]
      : []
  return (
    <SwipeAction
      className={styles.swiped}
      rightActions={actionOf(props.action)}
      leftActions={actionOf(props.startAction)}
    >
      <button type="button" className={styles.card} onClick={props.onTap}>
        {props.avatar}
        <span className={styles.cardBody}>{props.children}</span>
        {props.topCorner !== undefined && <span className={styles.topCorner}>{props.topCorner}</span>}
        {props.bottomCorner !== undefined && (
          <span className={styles.bottomCorner}>{props.bottomCorner}</span>
        )}
      </button>
    </SwipeAction>
  )
}

/** Small words in a wrapping row. */
export const Tags = ({ tags }: { readonly tags: readonly string[] }) => (
  <span className={styles.tags}>
    {tags.map(tag => (
      <span key={tag}>{tag}</span>
    ))}
  </span>
)
