/** How the failures of the AI side reach the user: a toast, a question that leads on, or a text in its place. */
import { LanguageText } from '../../servers'
import type { Link } from '../pages/links'
import { navigator } from '../pages/navigator'
import { type TextKey, text } from '../texts'
import { showBeautyDialog } from './dialogs'
import { resolveError } from './error-texts'
import styles from './errors.module.css'
import { showErrorMessage } from './toast'

const ERROR_DURATION = 5000

/** What the user can do about an error: its question, the word of its button, and where that leads. */
const WAYS_ON: Readonly<
  Record<
    NonNullable<LanguageText['action']>,
    { readonly question?: TextKey; readonly confirm: TextKey; readonly path: Link }
  >
> = {
  payment: { confirm: 'buy', path: '/payment' },
  're-signin': { confirm: 're-sign-in', path: '/login' },
  'sign-in': { question: 'need-signin-to-use', confirm: 'signin-now', path: '/login' },
}

/** Shows an error in the way that helps most. */
export function showErrorMessageEnhanced(error: unknown): void {
  const action = error instanceof LanguageText ? error.action : undefined
  if (!action) {
    showErrorMessage(resolveError(error), { duration: ERROR_DURATION })
    return
  }
  const way = WAYS_ON[action]
  void showBeautyDialog({
    type: 'warning',
    text: way.question ? text(way.question) : resolveError(error),
    confirmBtnText: text(way.confirm),
    showCancelBtn: true,
    onConfirmBtnTap(close) {
      close()
      void navigator.push(way.path)
    },
  })
}

/** Stands in the place of what could not be loaded because the account is in question. */
export function EnhancedErrorWidget({ error }: { readonly error: unknown }) {
  if (error === undefined || error === null) return null
  return (
    <div className={styles.failure}>
      <div className={styles.headline}>出现网络或其他未知错误!</div>
      <button type="button" className={styles.signIn} onClick={() => navigator.go('/login')}>
        {text('click-to-resignin')}
      </button>
    </div>
  )
}
