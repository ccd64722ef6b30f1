/** Notifications of the AI server: rows that open an article, and the banner of a promotion. */
import { CloseOutline, InformationCircleOutline } from 'antd-mobile-icons'
import type { ReactNode } from 'react'
import { humanTime } from '../../base'
import type { NotifyMessage } from '../../servers'
import { feel } from '../overlays/toast'
import styles from './notify-message.module.css'
import { SwipedRow } from './swiped-row'

/**
 * A tap on the row and the swiped-out action both run the same `open`, so they cannot drift apart.
 * Line breaks inside the content become spaces, so "a\nb" reads as "a b"; those at either end are
 * trimmed away first. A null time is handed on as undefined.
 */
export function NotifyMessageItem(props: { readonly message: NotifyMessage; readonly onTap: () => void }) {
  const { message } = props
  const open = () => {
    feel()
    props.onTap()
  }
  return (
    <SwipedRow
      actions={[{ title: 'Details', icon: <InformationCircleOutline />, color: 'success', onTap: open }]}
    >
      <button type="button" className={styles.row} onClick={open}>
        <span className={styles.head}>
          <span className={styles.title}>{message.title.trim()}</span>
          <span className={styles.time}>{humanTime(message.createdAt ?? undefined)}</span>
        </span>
        <span className={styles.content}>{message.content.trim().replaceAll('\n', ' ')}</span>
      </button>
    </SwipedRow>
  )
}

export interface NotifyMessageWidgetProps {
  readonly onClose: () => void
  readonly body: ReactNode
  /**
   * Left out or empty, no picture element is made.
   */
  readonly backgroundImage?: string
  readonly height?: number
  readonly title?: ReactNode
  /**
   * Without it there is no cross, and `onClose` is never called from here, though it must still be
   * given.
   */
  readonly closable?: boolean
}

/**
 * Holds no state of its own: a tap on the cross only calls `onClose`, and the banner stays until
 * the parent stops rendering it.
 */
export function NotifyMessageWidget(props: NotifyMessageWidgetProps) {
  const { backgroundImage, height = 85, closable = false } = props
  return (
    <div className={styles.banner} style={{ height }}>
      {backgroundImage && <img src={backgroundImage} alt="" referrerPolicy="no-referrer" />}
      <div className={styles.bannerHead}>
        <div className={styles.bannerTitle}>{props.title}</div>
        {closable && (
          <button type="button" aria-label="关闭" onClick={props.onClose}>
            <CloseOutline />
          </button>
        )}
      </div>
      <div className={styles.bannerBody}>{props.body}</div>
    </div>
  )
}
