/** The account requests of the notes server: sign-in and sign-up by mail address, the password, the user's record. */
import { createDecipheriv } from 'node:crypto'
import { Accounts, restOf, usedOf, VERIFY_CODE } from './accounts'
import type { Request, StandIn } from './stand-in'

export interface SafeTokenOptions {
  /** The pair that the application has too; without it safe tokens are not looked at. */
  readonly safeTokenKey?: string
  readonly safeTokenVector?: string
}

/** A pair for tests, to be given to the server and to the application. */
export const SECRETS = { safeTokenKey: '0123456789abcdef'.repeat(2), safeTokenVector: 'fedcba9876543210' }

/** Adds the requests to the server and gives the accounts that they fill. */
export function addAccountRoutes(server: StandIn, options: SafeTokenOptions = {}): Accounts {
  const accounts = new Accounts(server)
  const refuse = (Msg: string) => ({ Ok: false, Msg, Opt: '' })
  const accept = (Opt = '') => ({ Ok: true, Msg: '', Opt })

  /** A request that proves by its safe token that it comes from the application. */
  const on = (method: string, path: string, handle: (fields: Record<string, string>) => unknown) =>
    server.on(method, path, request => {
      const fields = fieldsOf(request)
      const isGenuine =
        !options.safeTokenKey || readSafeToken(fields.safeToken, options)?.includes(fields.email)
      return isGenuine ? handle(fields) : refuse('请求无效')
    })

  on('GET', '/api/auth/login', ({ email, pwd }) => {
    const account = accounts.find(email)
    if (!account || account.password !== pwd) return refuse('用户名或密码有误')
    const Token = accounts.signIn(account)
    return { ...accept(), Token, UserId: String(account.id), AiId: account.id, Email: email, Username: email }
  })
  on('POST', '/api/auth/sendVerifyCode', ({ email }) => accept(accounts.sendCode(email)))
  on('POST', '/api/auth/register', ({ email, pwd, verifyCode }) => {
    if (verifyCode !== VERIFY_CODE) return refuse('验证码错误')
    if (accounts.find(email)) return refuse('该邮箱已注册')
    accounts.add(email, pwd)
    return accept()
  })
  on('POST', '/api/auth/ResetPwd', ({ email, pwd, verifyCode }) => {
    const account = accounts.find(email)
    if (verifyCode !== VERIFY_CODE || !account) return refuse('验证码错误')
    account.password = pwd
    accounts.save()
    return accept()
  })

  server.on('GET', '/api/auth/delAccount', ({ query }) => {
    const account = accounts.ofToken(query.get('token') ?? '')
    if (!account) return refuse('NOTLOGIN')
    accounts.remove(account)
    return accept()
  })
  server.on('GET', '/api/user/info', ({ query }) => {
    const account = accounts.ofToken(query.get('token') ?? '')
    if (!account) return refuse('NOTLOGIN')
    const [rest, used] = [restOf(account), usedOf(account)]
    const quota = { quota: rest + used, used, rest }
    const AIUserInfo = { user: { id: account.id }, quota }
    return { UserId: String(account.id), Username: account.name, Email: account.name, Logo: '', AIUserInfo }
  })
  server.on('POST', '/v1/auth/sign-in-wechat/try', request => {
    const { code } = fieldsOf(request)
    return { token: `wechat-${code}`, exist: accounts.find(`wechat-${code}`) !== undefined }
  })
  return accounts
}

function fieldsOf({ query, body }: Request): Record<string, string> {
  return { ...Object.fromEntries(query), ...(body as Record<string, string> | undefined) }
}

/** The line in the token, nothing for one that was made with another key. */
function readSafeToken(token: string, options: SafeTokenOptions): string | undefined {
  try {
    const decipher = createDecipheriv('aes-256-cbc', options.safeTokenKey!, options.safeTokenVector!)
    return Buffer.concat([decipher.update(Buffer.from(token, 'base64url')), decipher.final()]).toString(
      'utf8',
    )
  } catch {
    return undefined
  }
}
