/** The dialogs of the chart half, with fixed Chinese texts. Those of the AI half are in `dialogs.tsx`. */
import { navigator } from '../pages/navigator'
import { showCentre } from './centre'
import styles from './chart-dialogs.module.css'
import { askInSheet, type QuestionOptions } from './question'

export interface ConfirmOptions extends Pick<QuestionOptions, 'whenPutAway'> {
  readonly confirmText?: string
  readonly confirmColor?: string
  /** Empty: there is no second button. */
  readonly cancelText?: string
  readonly cancelColor?: string
  readonly content?: string
}

export const ChartDialogs = {
  /** Asks, and tells whether the user confirmed. */
  confirm(title: string, options: ConfirmOptions = {}): Promise<boolean> {
    return askInSheet(answer => <Question title={title} options={options} onAnswer={answer} />, {
      whenPutAway: options.whenPutAway,
      disableEvent: true,
    })
  },

  /**
   * Tells a signed-out user that saving needs an account, and opens the sign-in page; completes when the user is back on
   * the page that asked.
   */
  async askToSignIn(): Promise<void> {
    const isRead = await showCentre<boolean>(close => <SignedOut onRead={() => close(true)} />)
    if (isRead) await navigator.push('/login')
  },
}

function SignedOut({ onRead }: { readonly onRead: () => void }) {
  return (
    <div className={styles.signedOut}>
      <div className={styles.signedOutTitle}>还没有登录哦</div>
      <div className={styles.signedOutBody}>登录后才可以保存笔记，赶快登录吧，^_^</div>
      <button type="button" className={styles.signedOutButton} onClick={onRead}>
        我知道了
      </button>
    </div>
  )
}

function Question(props: {
  readonly title: string
  readonly options: ConfirmOptions
  readonly onAnswer: (isConfirmed: boolean) => void
}) {
  const { options, onAnswer } = props
  const { confirmText = '确定', cancelText = '取消', content } = options
  return (
    <div className={styles.sheet}>
      <div className={styles.title}>{props.title}</div>
      {content && <div className={styles.content}>{content}</div>}
      <button
        type="button"
        className={styles.action}
        style={{ color: options.confirmColor ?? 'var(--red)' }}
        onClick={() => onAnswer(true)}
      >
        {confirmText}
      </button>
      {cancelText !== '' && (
        <button
          type="button"
          className={styles.action}
          style={{ color: options.cancelColor }}
          onClick={() => onAnswer(false)}
        >
          {cancelText}
        </button>
      )}
    </div>
  )
}
