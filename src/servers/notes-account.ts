/** The accounts of the notes server: sign-in and sign-up by mail address, the password, the user's record. */
import { type JsonRecord, MINUTE, RecordReader, recordEntry } from '../base'
import { LanguageText, RequestError } from './errors'
import { HttpClient } from './http/http-client'
import { SignInResp, TrySignInResp, UserInfo } from './records/account'
import { getSafeToken } from './safe-token'
import { notesServer } from './server-client'

/** The form of the server's answers that this version of the application reads. */
const FORM_VERSION = 200
const FOR_LOST_PASSWORD = { options: 'isFindPass: true' }

export async function signInWithPassword(email: string, pwd: string): Promise<SignInResp> {
  const queryParameters = { email, pwd, safeToken: await getSafeToken(email), ver: FORM_VERSION }
  return notesServer.sendGetRequest('/api/auth/login', data => SignInResp.fromJson(accepted(data)), {
    queryParameters,
    // Neither the password in the address nor the token in the answer belongs into the cache.
    isAction: true,
  })
}

/** The answer as it came: its "Ok" tells whether the account was made, its "Msg" why not. */
export async function signupWithPassword(
  email: string,
  pwd: string,
  verifyCode: string,
): Promise<JsonRecord> {
  const fields = { email, pwd, verifyCode, safeToken: await getSafeToken(email) }
  return notesServer.sendPostRequest('/api/auth/register', asItCame, fields, { isOrder: true })
}

export async function sendSignupVerifyCode(email: string): Promise<string> {
  const fields = { email, safeToken: await getSafeToken(email) }
  return notesServer.sendPostRequest('/api/auth/sendVerifyCode', readOpt, fields)
}

export async function sendResetPasswordCode(email: string): Promise<string> {
  const fields = { email, safeToken: await getSafeToken(email, FOR_LOST_PASSWORD) }
  return notesServer.sendPostRequest('/api/auth/sendVerifyCode', readOpt, fields)
}

/** The answer as it came, like that of `signupWithPassword`. */
export async function resetPasswordByCode(
  email: string,
  pwd: string,
  verifyCode: string,
): Promise<JsonRecord> {
  const safeToken = await getSafeToken(email, FOR_LOST_PASSWORD)
  const fields = { email, pwd, safeToken, verifyCode }
  return notesServer.sendPostRequest('/api/auth/ResetPwd', asItCame, fields, { isOrder: true })
}

/** Deletes the signed-in user's account. */
export async function destroyAccount(): Promise<void> {
  const queryParameters = { token: notesServer.apiToken, verify_code_id: '', verify_code: '' }
  await notesServer.sendGetRequest('/api/auth/delAccount', confirmed, { queryParameters, isAction: true })
  HttpClient.cleanCache()
}

/** Always asks the server; while it cannot be reached, its last answer serves, and `onKept` hears of it. */
export function userInfo(onKept?: () => void): Promise<UserInfo> {
  return notesServer.sendCachedGetRequest('/api/user/info', data => UserInfo.fromResJson(accepted(data)), {
    queryParameters: { token: notesServer.apiToken, ver: FORM_VERSION },
    duration: MINUTE,
    forceRefresh: true,
    onKept,
  })
}

/** Asks whether the WeChat account is known; the answer's token signs in at the AI server. */
export function trySignInWithWechat(code: string): Promise<TrySignInResp> {
  return notesServer.sendPostRequest('/v1/auth/sign-in-wechat/try', TrySignInResp.fromJson, { code })
}

const asItCame = (data: unknown): JsonRecord => recordEntry(data, 'Answer')

/** The answer, unless the server says that it refuses. */
function accepted(data: unknown): unknown {
  const answer = new RecordReader(data, 'Answer')
  if (answer.has('Ok') && answer.raw('Ok') !== true) throw refusal(answer)
  return data
}

const readOpt = (data: unknown): string => confirmed(data).text('Opt')

/** The answer, if the server says that it has done what was asked. */
function confirmed(data: unknown): RecordReader {
  const answer = new RecordReader(data, 'Answer')
  if (!answer.boolean('Ok')) throw refusal(answer)
  return answer
}

/** The server's words; only that it no longer knows the token it says in a code. */
function refusal(answer: RecordReader): Error {
  const message = answer.text('Msg', '')
  if (message === 'NOTLOGIN') return new LanguageText('account-need-re-signin', 're-signin')
  return new RequestError(message || '服务器拒绝了请求')
}
