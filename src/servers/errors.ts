/** The errors of both servers, and the texts that stand for HTTP statuses. */
import { Ability } from './ability'

/** What the user can do about an error. */
export type ErrorAction = 'payment' | 're-signin' | 'sign-in'

/** The keys of the texts of errors. Their table belongs to the user interface, which declares them here. */
// biome-ignore lint/suspicious/noEmptyInterface: members are declared from above
export interface TextKeys {}

/** An error whose text is looked up in the user's language; its message is the text's key. */
export class LanguageText extends Error {
  override readonly name = 'LanguageText'
  readonly key: keyof TextKeys
  readonly action: ErrorAction | undefined

  constructor(key: keyof TextKeys, action?: ErrorAction) {
    super(key)
    this.key = key
    this.action = action
  }
}

/** The server no longer knows the sign-in: it has expired, or its account is gone. */
export function isSignInLost(error: unknown): boolean {
  return error instanceof LanguageText && error.action === 're-signin'
}

/** An error whose message is shown as it stands. */
export class RequestError extends Error {
  override readonly name = 'RequestError'
  readonly status: number | undefined

  constructor(message: string, options: { status?: number; cause?: unknown } = {}) {
    super(message, { cause: options.cause })
    this.status = options.status
  }
}

export interface StatusContext {
  readonly isChat?: boolean
  /** What the server said. */
  readonly message?: string
}

/** The text for an HTTP status; nothing for a status that has none. */
export function resolveHTTPStatusCode(
  status: number,
  { isChat = false, message }: StatusContext = {},
): LanguageText | string | undefined {
  switch (status) {
    case 400:
      return '请求参数错误'
    case 401:
      if (Ability.enableLocalOpenAI()) return new LanguageText('openai-auth-failed')
      return Ability.isUserLogon()
        ? new LanguageText('account-need-re-signin', 're-signin')
        : new LanguageText('sign-in-required', 'sign-in')
    case 402:
      return new LanguageText('quota-exceeded', 'payment')
    case 404:
      return isChat ? new LanguageText('model-not-found') : undefined
    case 429:
      return new LanguageText(isChat ? 'too-many-requests-or-payment-required' : 'too-many-requests')
    case 451:
      return new LanguageText('model-not-valid')
    case 500:
      return message || new LanguageText('internal-server-error')
    case 502:
      return new LanguageText('bad-gateway')
    default:
      return undefined
  }
}
