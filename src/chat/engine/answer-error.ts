/** What the user reads of a request that failed while something was answered or transcribed. */
import { LanguageText, RequestError, resolveHTTPStatusCode } from '../../servers'
import { errorText } from '../../ui'

export type AnswerError = LanguageText | string

/** The text that belongs to the request's HTTP status goes before the server's own words. */
export function answerError(error: unknown, { isChat = true } = {}): AnswerError {
  if (error instanceof LanguageText) return error
  if (error instanceof RequestError && error.status !== undefined) {
    return resolveHTTPStatusCode(error.status, { isChat, message: error.message }) ?? error.message
  }
  return errorText(error)
}
