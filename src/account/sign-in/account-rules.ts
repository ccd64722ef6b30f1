/** What the forms of the account accept: the rules, and for each form the order in which they are looked at. */
import type { TextKey } from '../../ui'

const PHONE = /^1[3456789]\d{9}$/
/** Anything may follow: it has always been accepted. */
const EMAIL = /^[a-zA-Z0-9.!#$%&'*+,\-/=?^_`{|}~]+@[a-zA-Z0-9-]+(\.[a-zA-Z0-9-]+)*\.[a-zA-Z]+/

const isPhone = (account: string): boolean => PHONE.test(account)
export const isEmail = (account: string): boolean => EMAIL.test(account)

export interface AccountForm {
  readonly account: string
  readonly password?: string
  readonly code?: string
  /** Of the code that was sent. */
  readonly codeId?: string
  readonly hasConsent?: boolean
}

interface Check {
  readonly isMet: (form: AccountForm) => boolean
  readonly fault: TextKey
}

const ACCOUNT: readonly Check[] = [
  { isMet: ({ account }) => account !== '', fault: 'account-required' },
  { isMet: ({ account }) => isPhone(account) || isEmail(account), fault: 'account-format-error' },
]
const NEW_PASSWORD: Check = {
  isMet: ({ password = '' }) => password.length >= 6 && password.length <= 20,
  fault: 'password-format-error',
}
const CODE: readonly Check[] = [
  { isMet: ({ code }) => code !== '', fault: 'verify-code-required' },
  { isMet: ({ code }) => code?.length === 6, fault: 'verify-code-format-error' },
]
const CONSENT: Check = { isMet: ({ hasConsent }) => !!hasConsent, fault: 'please-read-agree-protocol' }

const CHECKS = {
  signIn: [...ACCOUNT, { isMet: ({ password }) => password !== '', fault: 'password-required' }, CONSENT],
  signInWithWeChat: [CONSENT],
  sendCode: ACCOUNT,
  signUp: [...ACCOUNT, NEW_PASSWORD, ...CODE, CONSENT],
  resetPassword: [
    ...ACCOUNT,
    NEW_PASSWORD,
    { isMet: ({ codeId }) => !!codeId, fault: 'please-get-verify-code-first' },
    ...CODE,
  ],
} as const satisfies Record<string, readonly Check[]>

/** The key of the first fault; nothing when the form can be sent. Texts are trimmed before. */
export function faultOf(form: AccountForm, purpose: keyof typeof CHECKS): TextKey | undefined {
  const checks: readonly Check[] = CHECKS[purpose]
  return checks.find(check => !check.isMet(form))?.fault
}
