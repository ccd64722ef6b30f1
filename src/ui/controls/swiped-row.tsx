/** A row that shows what can be done with it when it is drawn to the left: over half its width. */
import { SwipeAction } from 'antd-mobile'
import type { MouseEvent, ReactNode } from 'react'
import { leaveTextField } from '../pages/navigator-utils'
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
        onClick: uncovered(onTap),
      }))}
    >
      {props.children}
    </SwipeAction>
  )
}

/**
 * Handles the tap on an action that a swipe has uncovered. The action gives up the focus: coming back to it from the
 * sheet or page that it opens, the focus would uncover it once more. Who uses keys needs it there.
 */
export function uncovered(onTap: () => void): (event: MouseEvent) => void {
  return ({ detail }) => {
    if (detail > 0) leaveTextField()
    onTap()
  }
}
