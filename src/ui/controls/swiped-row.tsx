/** A row that shows what can be done with it when it is drawn to the left: over half its width. */
import { SwipeAction } from 'antd-mobile'
import type { ReactNode } from 'react'
import styles from './swiped-row.module.css'

export interface RowAction {
  readonly title: string
  readonly icon: ReactNode
  readonly color?: 'success' | 'danger'
  readonly onTap: () => void
}

export function SwipedRow(props: {
  readonly actions: readonly RowAction[]
  readonly className?: string
  readonly children: ReactNode
}) {
  const { actions, className = '' } = props
  return (
    <SwipeAction
      className={`${styles.swiped} ${className}`}
      rightActions={actions.map(({ title, icon, color = 'danger', onTap }) => ({
        key: title,
        color,
        text: (
          <span
            className={styles.action}
            data-narrow={actions.length > 1 || undefined}
            style={{ width: `calc(min(100vw, var(--content-width)) / ${2 * actions.length} - 48px)` }}
          >
            {icon}
            {title}
          </span>
        ),
        onClick: onTap,
      }))}
    >
      {props.children}
    </SwipeAction>
  )
}
