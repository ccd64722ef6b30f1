/** In the place of rooms that could not be read: another try, or another sign-in where only that helps. */
import { LanguageText } from '../../servers'
import { EnhancedErrorWidget, FailedView } from '../../ui'

export function UnreadableRoom(props: { readonly error: unknown; readonly onRetry: () => void }) {
  const needsSignIn = props.error instanceof LanguageText && props.error.action !== undefined
  return needsSignIn ? <EnhancedErrorWidget error={props.error} /> : <FailedView {...props} />
}
