/** Says that a drawing has failed, and why. Only the server knows that. */
import { ExclamationCircleOutline } from 'antd-mobile-icons'
import { text } from '../../ui'
import styles from './result.module.css'

export function FailedCreation({ reason }: { readonly reason: string }) {
  return (
    <div className={styles.state} role="alert">
      <ExclamationCircleOutline fontSize={50} color="var(--red)" />
      <div className={styles.failed}>{text('generate-failed')}</div>
      <div className={styles.reason}>{reason}</div>
    </div>
  )
}
