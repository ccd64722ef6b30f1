/** Says what went wrong and offers another try. It knows no table of texts, so that the first screen can use it. */
import type { ReactNode } from 'react'
import styles from './loaded.module.css'
import { tryAgain } from './page-errors'

export function RetryView(props: {
  readonly error: unknown
  readonly message: string
  readonly onRetry: () => unknown
  /** What helps more than another try. */
  readonly children?: ReactNode
}) {
  return (
    <div className={styles.state} role="alert">
      <p className={styles.text}>{props.message}</p>
      {props.children}
      <button type="button" className={styles.button} onClick={() => tryAgain(props.error, props.onRetry)}>
        重试
      </button>
    </div>
  )
}
