/** What the forms of the account accept: the rules, and for each form the order in which they are looked at. */
import type { TextKey } from '../../ui'

const PHONE = /^1[3456789]\d{9}$/
/** Anything may follow: it has always been accepted. */
const EMAIL = /^[a-zA-Z0-9.!#$%&'*+,\-/=?^_`{|}~]+@[a-zA-Z0-9-]+(\.[a-zA-Z0-9-]+)*\.[a-zA-Z]+/

export const isPhone = (account: string): boolean => PHONE.test(account)
export const isEmail = (account: string): boolean => EMAIL.test(account)

export interface AccountForm {
  readonly account?: string
  readonly password?: string
  readonly code?: string
  /** Of the code that was sent. */
  readonly codeId?: string
  /** Of the friend who has invited the user. */
  readonly inviteCode?: string
  readonly hasConsent?: boolean
}

interface Check {
  readonly isMet: (form: AccountForm) => boolean
  readonly fault: TextKey
}

const HAS_ACCOUNT: Check = { isMet: ({ account }) => account !== '', fault: 'account-required' }
const ACCOUNT: readonly Check[] = [
  HAS_ACCOUNT,
  { isMet: ({ account = '' }) => isPhone(account) || isEmail(account), fault: 'account-format-error' },
]
const PHONE_NUMBER: Check = {
  isMet: ({ account = '' }) => isPhone(account),
  fault: 'phone-number-format-error',
}
const HAS_PASSWORD: Check = { isMet: ({ password }) => password !== '', fault: 'password-required' }
const passwordFrom = (shortest: number): Check => ({
  isMet: ({ password = '' }) => password.length >= shortest && password.length <= 20,
  fault: 'password-format-error',
})
/** The AI server wants longer ones. */
const SHORTEST = { notes: 6, ai: 8 }
const NEW_PASSWORD = passwordFrom(SHORTEST.notes)
const AI_PASSWORD = passwordFrom(SHORTEST.ai)
const HAS_CODE_ID: Check = { isMet: ({ codeId }) => !!codeId, fault: 'please-get-verify-code-first' }
const CODE: readonly Check[] = [
  { isMet: ({ code }) => code !== '', fault: 'verify-code-required' },
  { isMet: ({ code }) => code?.length === 6, fault: 'verify-code-format-error' },
]
const SENT_CODE: readonly Check[] = [HAS_CODE_ID, ...CODE]
const INVITATION: Check = {
  isMet: ({ inviteCode = '' }) => inviteCode.length <= 20,
  fault: 'invite-code-format-error',
}
const CONSENT: Check = { isMet: ({ hasConsent }) => !!hasConsent, fault: 'please-read-agree-protocol' }

const CHECKS = {
  signIn: [...ACCOUNT, HAS_PASSWORD, CONSENT],
  signInWithWeChat: [CONSENT],
  sendCode: ACCOUNT,
  signUp: [...ACCOUNT, NEW_PASSWORD, ...CODE, CONSENT],
  resetPassword: [...ACCOUNT, NEW_PASSWORD, ...SENT_CODE],
  signInWithAiPassword: [HAS_PASSWORD, AI_PASSWORD],
  signInWithCode: [...SENT_CODE, INVITATION],
  sendPhoneCode: [PHONE_NUMBER],
  bindPhone: [HAS_ACCOUNT, PHONE_NUMBER, ...SENT_CODE, INVITATION],
  changeAiPassword: [AI_PASSWORD, ...SENT_CODE],
} as const satisfies Record<string, readonly Check[]>

export type Purpose = keyof typeof CHECKS

const checksOf = (purpose: Purpose): readonly Check[] => CHECKS[purpose]

/** The key of the first fault; nothing when the form can be sent. Texts are trimmed before. */
export function faultOf(form: AccountForm, purpose: Purpose): TextKey | undefined {
  return checksOf(purpose).find(check => !check.isMet(form))?.fault
}

/** One text tells of the passwords of both servers: here it names the length that the form asks for. */
export function withPasswordLength(words: string, purpose: Purpose): string {
  const shortest = checksOf(purpose).includes(AI_PASSWORD) ? SHORTEST.ai : SHORTEST.notes
  return words.replace(/\d+(?=-20)/, String(shortest))
}
