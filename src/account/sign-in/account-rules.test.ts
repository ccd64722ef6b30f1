import { expect, test } from 'vitest'
import { text } from '../../ui'
import { type AccountForm, faultOf, withPasswordLength } from './account-rules'

test.each([
  ['13800138000', true],
  ['19912345678', true],
  ['12800138000', false],
  ['138001380001', false],
  ['a.b+c@mail.com', true],
  ['a@mail.com123', true],
  ['a@my-firm.com', true],
  ['a@mail.my-firm.com.cn', true],
  ['a@1.2.com', true],
  ['a@mail', false],
  ['a@mail..com', false],
  ['@mail.com', false],
  ['name', false],
])('the account %s can be used: %s', (account, isAccepted) => {
  expect(faultOf({ account }, 'sendCode')).toBe(isAccepted ? undefined : 'account-format-error')
})

const GOOD: AccountForm = {
  account: 'a@b.cn',
  password: '123456',
  code: '123456',
  codeId: 'x',
  hasConsent: true,
}

test.each([
  ['signIn', {}, undefined],
  ['signIn', { password: '1' }, undefined],
  ['signIn', { account: '', password: '' }, 'account-required'],
  ['signIn', { password: '', hasConsent: false }, 'password-required'],
  ['signIn', { hasConsent: false }, 'please-read-agree-protocol'],
  ['signUp', { codeId: '', password: '12345678901234567890' }, undefined],
  ['signUp', { password: '12345', code: '' }, 'password-format-error'],
  ['signUp', { password: '123456789012345678901' }, 'password-format-error'],
  ['signUp', { code: '', hasConsent: false }, 'verify-code-required'],
  ['signUp', { code: '12345' }, 'verify-code-format-error'],
  ['signUp', { hasConsent: false }, 'please-read-agree-protocol'],
  ['resetPassword', { hasConsent: false }, undefined],
  ['resetPassword', { codeId: '', code: '' }, 'please-get-verify-code-first'],
  ['resetPassword', { password: '', codeId: '' }, 'password-format-error'],
  ['signInWithAiPassword', { password: '1234567' }, 'password-format-error'],
  ['signInWithAiPassword', { password: '12345678' }, undefined],
  ['signInWithCode', { codeId: '', code: '' }, 'please-get-verify-code-first'],
  ['signInWithCode', { inviteCode: '1'.repeat(20) }, undefined],
  ['signInWithCode', { inviteCode: '1'.repeat(21) }, 'invite-code-format-error'],
  ['sendPhoneCode', { account: '1380013800' }, 'phone-number-format-error'],
  ['bindPhone', { account: '' }, 'account-required'],
  ['bindPhone', {}, 'phone-number-format-error'],
  ['bindPhone', { account: '13800138000', codeId: '' }, 'please-get-verify-code-first'],
  ['changeAiPassword', { password: '123456789012345678901' }, 'password-format-error'],
] as const)('%s with %o: %s', (purpose, changes, fault) => {
  expect(faultOf({ ...GOOD, ...changes }, purpose)).toBe(fault)
})

test.each([
  ['signUp', '6-20位'],
  ['changeAiPassword', '8-20位'],
  ['signInWithAiPassword', '8-20位'],
] as const)('%s tells of passwords with %s', (purpose, length) => {
  expect(withPasswordLength(text('password-format-error'), purpose)).toContain(length)
})
