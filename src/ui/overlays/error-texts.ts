/** What an error says to the user. */
import { LanguageText, RequestError, resolveHTTPStatusCode } from '../../servers'
import { errorText } from '../pages/page-errors'
import { text } from '../texts'

/** The text of an error, in the user's language. */
export function resolveError(error: unknown): string {
  return error instanceof LanguageText ? text(error.key) : errorText(error)
}

/** The error that stands for a failed request: a text by key, or a plain one. */
export function resolveErrorMessage(
  error: unknown,
  options: { readonly isChat?: boolean } = {},
): LanguageText | string {
  if (error instanceof LanguageText) return error
  if (error instanceof RequestError && error.status !== undefined) {
    const context = { isChat: options.isChat, message: error.message }
    return resolveHTTPStatusCode(error.status, context) ?? error.message
  }
  return errorText(error)
}
