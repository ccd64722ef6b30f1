/** What an error says to the user. */
import { LanguageText, RequestError, resolveHTTPStatusCode } from '../../servers'
import type { Link } from '../pages/links'
import { errorText, type WayOn } from '../pages/page-errors'
import { type TextKey, text } from '../texts'

/** The text of an error, in the user's language. */
export function resolveError(error: unknown): string {
  return error instanceof LanguageText ? text(error.key) : errorText(error)
}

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

/** What the user can do about an error, when there is something. */
export function wayOn(error: unknown): WayOn | undefined {
  if (!(error instanceof LanguageText) || !error.action) return undefined
  const { question, confirm, path } = WAYS_ON[error.action]
  return { question: question && text(question), confirm: text(confirm), path }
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
