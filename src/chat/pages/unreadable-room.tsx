/** In the place of rooms that could not be read: another try, or another sign-in where only that helps. */
import { EnhancedErrorWidget, FailedView, resolveErrorMessage } from '../../ui'

export function UnreadableRoom(props: { readonly error: unknown; readonly onRetry: () => void }) {
  const shown = resolveErrorMessage(props.error)
  const needsSignIn = typeof shown !== 'string' && shown.action !== undefined
  return needsSignIn ? <EnhancedErrorWidget error={props.error} /> : <FailedView {...props} />
}
