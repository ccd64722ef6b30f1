/** The user's account at the AI server: sign-in, bindings, credits and keys. */
import { MINUTE } from '../../base'
import {
  FreeModelCount,
  QuotaResp,
  QuotaUsageDetailInDay,
  QuotaUsageInDay,
  SignInResp,
  UserAPIKey,
} from '../records/account'
import { aiServer } from '../server-client'
import { listIn, nothing, recordIn, textIn } from './parsers'

/** How a code is sent: to a telephone or to a mail address. */
export type VerifyCodeKind = 'sms' | 'email'

export interface VerifyCode {
  /** The id that came when the code was asked for. */
  readonly verifyCodeId: string
  readonly verifyCode: string
}

export interface SignInOrUp extends VerifyCode {
  readonly username: string
  readonly inviteCode?: string | undefined
  readonly wechatBindToken?: string | undefined
}

export function signInWithPassword(
  username: string,
  password: string,
  wechatBindToken?: string,
): Promise<SignInResp> {
  const fields = { username, password, wechat_bind_token: wechatBindToken }
  return aiServer.sendPostRequest('/v1/auth/sign-in', SignInResp.fromJson, fields)
}

export function signInOrUp(request: SignInOrUp): Promise<SignInResp> {
  const fields = { ...codeFields(request), wechat_bind_token: request.wechatBindToken }
  return aiServer.sendPostRequest('/v1/auth/2in1/sign-inup', SignInResp.fromJson, fields, { isOrder: true })
}

/** Gives the id of the code, as the next three do. */
export function sendSigninVerifyCode(username: string, kind: VerifyCodeKind): Promise<string> {
  return aiServer.sendPostRequest(`/v1/auth/sign-in/${kind}-code`, textIn('id'), { username })
}

export function sendSignupVerifyCode(username: string, kind: VerifyCodeKind): Promise<string> {
  return aiServer.sendPostRequest(`/v1/auth/sign-up/${kind}-code`, textIn('id'), { username })
}

export function sendSigninOrSignupVerifyCode(
  username: string,
  isSignup: boolean,
  kind: VerifyCodeKind,
): Promise<string> {
  return isSignup ? sendSignupVerifyCode(username, kind) : sendSigninVerifyCode(username, kind)
}

export function sendBindPhoneCode(username: string): Promise<string> {
  return aiServer.sendPostRequest('/v1/auth/bind-phone/sms-code', textIn('id'), { username })
}

export function bindPhone(request: Omit<SignInOrUp, 'wechatBindToken'>): Promise<SignInResp> {
  return aiServer.sendPostRequest('/v1/auth/bind-phone', SignInResp.fromJson, codeFields(request), {
    isOrder: true,
  })
}

/** The token is the one that the notes server gave for the WeChat account. */
export function signInWithWechat(token: string): Promise<SignInResp> {
  return aiServer.sendPostRequest('/v1/auth/sign-in-wechat/', SignInResp.fromJson, { token })
}

/** Joins a WeChat account to the signed-in one. It waits for a page that offers this. */
export function bindWechat(code: string): Promise<void> {
  return aiServer.sendPostRequest('/v1/auth/bind-wechat/', nothing, { code })
}

export function resetPasswordByCodeSignedUser(password: string, code: VerifyCode): Promise<void> {
  const fields = { password, verify_code_id: code.verifyCodeId, verify_code: code.verifyCode }
  return aiServer.sendPostRequest('/v1/users/reset-password', nothing, fields, { isOrder: true })
}

/** The keys are those of `uniqueKey`. */
export function updateCustomHomeModelsV2(keys: readonly string[]): Promise<void> {
  return aiServer.sendPostRequest('/v2/users/custom/home-models', nothing, { models: keys.join(',') })
}

export function quotaDetails(): Promise<QuotaResp> {
  return aiServer.sendGetRequest('/v1/users/quota', QuotaResp.fromJson, { mustBeNew: true })
}

export function quotaUsedStatistics(): Promise<QuotaUsageInDay[]> {
  const parse = listIn('usages', QuotaUsageInDay)
  return aiServer.sendCachedGetRequest('/v1/users/quota/usage-stat', parse, { duration: 30 * MINUTE })
}

export function quotaUsedDetails(date: string): Promise<QuotaUsageDetailInDay[]> {
  const path = `/v1/users/quota/usage-stat/${encodeURIComponent(date)}`
  return aiServer.sendGetRequest(path, listIn('data', QuotaUsageDetailInDay))
}

export function userFreeStatistics(): Promise<FreeModelCount[]> {
  return aiServer.sendGetRequest('/v1/users/stat/free-chat-counts', listIn('data', FreeModelCount))
}

export function userAPIKeys(): Promise<UserAPIKey[]> {
  return aiServer.sendGetRequest('/v1/api-keys', listIn('data', UserAPIKey, []))
}

export function userAPIKeyDetail(id: number): Promise<UserAPIKey> {
  return aiServer.sendGetRequest(`/v1/api-keys/${id}`, recordIn('data', UserAPIKey))
}

/** Gives the text of the new key. */
export function createAPIKey(name: string): Promise<string> {
  return aiServer.sendPostRequest('/v1/api-keys', textIn('key'), { name })
}

export function deleteAPIKey(id: number): Promise<void> {
  return aiServer.sendDeleteRequest(`/v1/api-keys/${id}`)
}

function codeFields(request: SignInOrUp) {
  return {
    username: request.username,
    verify_code_id: request.verifyCodeId,
    verify_code: request.verifyCode,
    invite_code: request.inviteCode,
  }
}
