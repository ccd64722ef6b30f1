/** Signing in at the AI server, by password, code or WeChat, and what is bound to an account. */
import { type Account, VERIFY_CODE } from '../accounts'
import type { AiServer } from '../ai-server'
import { Answer, type Request } from '../stand-in'

const fieldsOf = ({ body }: Request) => body as Record<string, string>

export function addRoutes(server: AiServer): void {
  const { accounts } = server
  // What every way of signing in answers. A bound phone comes before the name, which counts as a
  // phone only when it is all digits. `reward` merely reports the credits; `signInOrUp` grants
  // them, so the two amounts of 100 must change together.
  const signIn = (account: Account, isNew = false) => ({
    id: account.id,
    user_id_str: String(account.id),
    name: account.name,
    email: account.name.includes('@') ? account.name : null,
    phone: account.phone ?? (/^\d+$/.test(account.name) ? account.name : null),
    token: accounts.signIn(account),
    is_new_user: isNew,
    reward: isNew ? 100 : 0,
  })
  // A known name is signed in, an unknown one gets an account first. The credits are granted only
  // on that second path, so signing in again brings none.
  const signInOrUp = (name: string) => {
    const known = accounts.find(name)
    if (known) return signIn(known)
    const account = accounts.add(name)
    accounts.grant(account, 100, '注册奖励')
    return signIn(account, true)
  }
  // Wraps a handler so that it runs only after the code has matched; with a wrong code nothing of
  // the account is touched.
  const withCode = (handle: (fields: Record<string, string>, request: Request) => unknown) => {
    return (request: Request) => {
      const fields = fieldsOf(request)
      return fields.verify_code === VERIFY_CODE
        ? handle(fields, request)
        : new Answer(400, { error: '验证码错误' })
    }
  }

  server.on('POST', '/v1/auth/sign-in', request => {
    const { username, password } = fieldsOf(request)
    const account = accounts.find(username)
    // An account without a password is refused before the comparison; otherwise a form that leaves
    // the password out would match it, undefined with undefined.
    return account?.password && account.password === password
      ? signIn(account)
      : new Answer(400, { error: '用户名或密码错误' })
  })
  for (const path of ['sign-in/:kind', 'sign-up/:kind', 'bind-phone/:kind']) {
    server.on('POST', `/v1/auth/${path}`, request => ({ id: accounts.sendCode(fieldsOf(request).username) }))
  }
  server.on(
    'POST',
    '/v1/auth/2in1/sign-inup',
    withCode(({ username }) => signInOrUp(username)),
  )
  // The token itself serves as the account's name, so the same token leads to the same account
  // again.
  server.on('POST', '/v1/auth/sign-in-wechat/', request => signInOrUp(fieldsOf(request).token))

  // `withCode` returns a handler that knows only the request, so it is built within this one,
  // where `account` is in reach, and called at once.
  server.onUser('POST', '/v1/auth/bind-phone', (account, request) =>
    withCode(({ username }) => {
      const owner = accounts.find(username)
      // Binding a number that already leads to the same account is allowed.
      if (owner && owner !== account) return new Answer(400, { error: '该手机号已绑定其他账号' })
      account.phone = username
      return signIn(account)
    })(request),
  )
  server.onUser('POST', '/v1/auth/bind-wechat/', () => ({}))
  server.onUser('POST', '/v1/users/reset-password', (account, request) =>
    withCode(({ password }) => {
      account.password = password
      accounts.save()
      return {}
    })(request),
  )
}
