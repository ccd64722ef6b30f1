/** A stand-in for the AI server: what it publishes, and the accounts with their credits and keys. */
import { type Account, Accounts, VERIFY_CODE } from './accounts'
import { Answer, type Request, StandIn, type StandInOptions } from './stand-in'

interface Announcement {
  readonly id: string
  readonly message: string
  readonly type?: string
  readonly pages?: readonly string[]
}

interface ApiKey {
  readonly id: number
  readonly user_id: number
  readonly name: string
  readonly token: string
  readonly status: number
  readonly created_at: string
}

export class AiServer extends StandIn {
  readonly accounts = new Accounts(this)
  /** Stands in the headers of every answer. */
  announcement: Announcement | undefined
  /** The manifest; a test may change it. */
  capabilities: Record<string, unknown> = {
    mail_enabled: true,
    wechat_signin_enabled: true,
    wechat_pay_enabled: true,
    other_pay_enabled: true,
    translate_enabled: true,
    support_websocket: false,
    support_api_keys: true,
    enable_voice_to_text: true,
    enable_text_to_voice: true,
  }
  #keys = this.load<ApiKey[]>('api-keys', [])

  constructor(options: StandInOptions = {}) {
    super(options)
    this.#addInfoRoutes()
    this.#addSignInRoutes()
    this.#addUserRoutes()
  }

  override on(method: string, path: string, handle: (request: Request) => unknown): this {
    return super.on(method, path, async request => {
      const result = await handle(request)
      if (!this.announcement || request.response.headersSent) return result
      const answer = result instanceof Answer ? result : new Answer(200, result ?? {})
      return new Answer(answer.status, answer.body, { ...answer.headers, ...announce(this.announcement) })
    })
  }

  /** A request of a signed-in user; a token of the notes server is as good, for it names the same user. */
  onUser(method: string, path: string, handle: (userId: number, request: Request) => unknown): this {
    return this.on(method, path, request => {
      const userId = userIdOf(request)
      return userId === undefined
        ? new Answer(401, { error: 'invalid auth credentials' })
        : handle(userId, request)
    })
  }

  #addInfoRoutes(): void {
    this.on('GET', '/public/info/capabilities', () => this.capabilities)
    this.on('GET', '/public/info/version-check', () => ({
      has_update: false,
      server_version: '2.0.0',
      url: 'https://www.tamso.example/',
      message: '当前已是最新版本',
    }))
    this.on('GET', '/public/share/info', () => ({
      qr_code: 'https://www.tamso.example/qr.png',
      message: '分享给朋友',
    }))
    this.on('GET', '/v1/images/background', () => ({ preset: [] }))
    this.on('GET', '/v1/articles/:id', ({ params }) => ({
      data: {
        id: Number(params.id),
        title: `文章 ${params.id}`,
        content: '# 欢迎\n\n这是一篇**示例**文章。',
        created_at: '2024-05-01T08:00:00+08:00',
      },
    }))
    this.on('GET', '/v1/notifications', ({ query }) => {
      const isFirst = Number(query.get('start_id')) === 0
      const notice = { id: 1, title: '欢迎使用', content: '点击查看详情', created_at: '2024-05-01T08:00:00Z' }
      return {
        start_id: Number(query.get('start_id')),
        per_page: 20,
        last_id: 1,
        data: isFirst ? [notice] : [],
      }
    })
    this.on('GET', '/v1/notifications/promotions', () => ({ data: [] }))
    this.on('POST', '/v1/diagnosis/upload', () => ({}))
  }

  #addSignInRoutes(): void {
    const form = (request: Request) => request.body as Record<string, string>
    const signIn = (account: Account, isNew = false) => ({
      id: account.id,
      user_id_str: String(account.id),
      name: account.name,
      email: account.name.includes('@') ? account.name : null,
      phone: /^\d+$/.test(account.name) ? account.name : null,
      token: this.accounts.signIn(account),
      is_new_user: isNew,
      reward: isNew ? 100 : 0,
    })
    const signInOrUp = (name: string) => {
      const known = this.accounts.find(name)
      return signIn(known ?? this.accounts.add(name), !known)
    }
    const withCode = (handle: (fields: Record<string, string>) => unknown) => (request: Request) =>
      form(request).verify_code === VERIFY_CODE
        ? handle(form(request))
        : new Answer(400, { error: '验证码错误' })

    this.on('POST', '/v1/auth/sign-in', request => {
      const { username, password } = form(request)
      const account = this.accounts.find(username)
      return account?.password && account.password === password
        ? signIn(account)
        : new Answer(400, { error: '用户名或密码错误' })
    })
    for (const path of ['sign-in/:kind', 'sign-up/:kind', 'bind-phone/:kind']) {
      this.on('POST', `/v1/auth/${path}`, request => ({ id: this.accounts.sendCode(form(request).username) }))
    }
    this.on(
      'POST',
      '/v1/auth/2in1/sign-inup',
      withCode(({ username }) => signInOrUp(username)),
    )
    this.on(
      'POST',
      '/v1/auth/bind-phone',
      withCode(({ username }) => signInOrUp(username)),
    )
    this.on('POST', '/v1/auth/sign-in-wechat/', request => signInOrUp(form(request).token))
    this.onUser('POST', '/v1/auth/bind-wechat/', () => ({}))
    this.onUser('POST', '/v1/users/reset-password', (_user, request) => withCode(() => ({}))(request))
  }

  #addUserRoutes(): void {
    this.onUser('POST', '/v2/users/custom/home-models', () => ({}))
    this.onUser('GET', '/v1/users/quota', userId => ({
      total: 880,
      details: [
        {
          id: 1,
          user_id: userId,
          quota: 1000,
          rest: 880,
          note: '新用户赠送',
          period_start_at: '2024-05-01T00:00:00Z',
          period_end_at: '2099-05-01T00:00:00Z',
          expired: false,
        },
      ],
    }))
    this.onUser('GET', '/v1/users/quota/usage-stat', () => ({ usages: [{ date: '2024-05-01', used: 120 }] }))
    this.onUser('GET', '/v1/users/quota/usage-stat/:date', () => ({
      data: [{ used: 120, type: '聊天', created_at: '08:00' }],
    }))
    this.onUser('GET', '/v1/users/stat/free-chat-counts', () => ({
      data: [{ model: 'gpt-4o', left_count: 3, max_count: 5 }],
    }))

    const keysOf = (userId: number) => this.#keys.filter(key => key.user_id === userId)
    this.onUser('GET', '/v1/api-keys', userId => ({ data: keysOf(userId) }))
    this.onUser('GET', '/v1/api-keys/:id', (userId, { params }) => {
      const data = keysOf(userId).find(key => key.id === Number(params.id))
      return data ? { data } : new Answer(404, { error: 'key not found' })
    })
    this.onUser('POST', '/v1/api-keys', (userId, { body }) => {
      const id = 1 + Math.max(0, ...this.#keys.map(key => key.id))
      const { name } = body as { name: string }
      const token = `sk-${id}-${userId}`
      const created_at = new Date().toISOString()
      this.#saveKeys([...this.#keys, { id, user_id: userId, name, token, status: 1, created_at }])
      return { key: token }
    })
    this.onUser('DELETE', '/v1/api-keys/:id', (userId, { params }) => {
      this.#saveKeys(this.#keys.filter(key => key.user_id !== userId || key.id !== Number(params.id)))
      return {}
    })
  }

  #saveKeys(keys: ApiKey[]): void {
    this.#keys = keys
    this.save('api-keys', keys)
  }
}

export const startAiServer = (options?: StandInOptions): Promise<AiServer> => new AiServer(options).start()

function userIdOf({ headers }: Request): number | undefined {
  const payload = headers.authorization?.replace('Bearer ', '').split('.')[1]
  if (!payload) return undefined
  return (JSON.parse(Buffer.from(payload, 'base64url').toString('utf8')) as { id?: number }).id
}

function announce({ id, message, type = 'info', pages = [] }: Announcement): Record<string, string> {
  return {
    'tamso-global-alert-id': id,
    'tamso-global-alert-msg': Buffer.from(message).toString('base64'),
    'tamso-global-alert-type': type,
    'tamso-global-alert-pages': pages.join(','),
  }
}
