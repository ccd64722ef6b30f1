/**
 * A stand-in for the AI server. Its routes stand in `ai/`, one file for each feature; a new file there is found by
 * itself. What they share is here: the accounts with their credits, who may do what, and `kept` lists.
 */
import { type Account, Accounts } from './accounts'
import { Answer, type Request, StandIn, type StandInOptions } from './stand-in'

/** What each file in `ai/` exports. */
interface Feature {
  addRoutes(server: AiServer): void
}

const features = import.meta.glob<Feature>('./ai/*.ts', { eager: true })

interface Announcement {
  readonly id: string
  readonly message: string
  readonly type?: string
  readonly pages?: readonly string[]
}

export interface AiServerOptions extends StandInOptions {
  /** Those of the notes server, so that its tokens are good here, too; without them this server has its own. */
  readonly accounts?: Accounts
}

export class AiServer extends StandIn {
  readonly accounts: Accounts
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

  constructor(options: AiServerOptions = {}) {
    super(options)
    this.accounts = options.accounts ?? new Accounts(this)
    for (const feature of Object.values(features)) feature.addRoutes(this)
  }

  /** A route for signed-in users; anybody else is refused. */
  onUser(method: string, path: string, handle: (account: Account, request: Request) => unknown): this {
    return this.on(method, path, request => {
      const account = this.accountOf(request)
      return account ? handle(account, request) : UNKNOWN_USER
    })
  }

  /** Whose token a request bears: in its header, or, as a browser's socket has none, in its address. */
  accountOf({ headers, query }: Pick<Request, 'headers' | 'query'>): Account | undefined {
    return this.accounts.ofToken(
      headers.authorization?.replace('Bearer ', '') ?? query.get('authorization') ?? '',
    )
  }

  protected override refusal(request: Pick<Request, 'path' | 'headers' | 'query'>): Answer | undefined {
    if (!request.path.startsWith('/v1/admin/')) return undefined
    const account = this.accountOf(request)
    if (!account) return UNKNOWN_USER
    return account === this.accounts.administrator ? undefined : new Answer(403, { error: '没有权限' })
  }

  protected override extraHeaders(): Readonly<Record<string, string>> {
    if (!this.announcement) return {}
    const { id, message, type = 'info', pages = [] } = this.announcement
    return {
      'tamso-global-alert-id': id,
      'tamso-global-alert-msg': Buffer.from(message).toString('base64'),
      'tamso-global-alert-type': type,
      'tamso-global-alert-pages': pages.join(','),
    }
  }
}

export const startAiServer = (options?: AiServerOptions): Promise<AiServer> => new AiServer(options).start()

const UNKNOWN_USER = new Answer(401, { error: 'invalid auth credentials' })
