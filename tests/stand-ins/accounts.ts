/** The accounts behind the stand-in servers, one list for both: who has signed up, which tokens stand for whom, and the credits. */
import { randomBytes } from 'node:crypto'
import type { StandIn } from './stand-in'

export interface Account {
  readonly id: number
  /** A mail address, a telephone number, or the name of a WeChat account. */
  readonly name: string
  /** A telephone number that was bound later; it signs in as the name does. */
  phone?: string
  password: string
  tokens: string[]
  /** Credits come in packages, each valid for a time. */
  readonly credits: CreditPackage[]
  readonly uses: CreditUse[]
}

export interface CreditPackage {
  readonly id: number
  readonly quota: number
  rest: number
  readonly note: string
  readonly period_start_at: string
  readonly period_end_at: string
}

export interface CreditUse {
  readonly used: number
  /** What the credits were used for. */
  readonly type: string
  readonly created_at: string
}

/** Every code that a stand-in "sends". It also prints it, as the mail would. */
export const VERIFY_CODE = '123456'

const WELCOME_CREDITS = 1000
const HOUR = 3_600_000

export class Accounts {
  readonly #storage: Pick<StandIn, 'load' | 'save'>
  readonly #removalListeners: ((account: Account) => void)[] = []
  #accounts: Account[]

  constructor(storage: Pick<StandIn, 'load' | 'save'>) {
    this.#storage = storage
    const stored = storage.load<(Account & Partial<Pick<Account, 'credits' | 'uses'>>)[]>('accounts', [])
    this.#accounts = stored.map(account => ({ ...account, ...(account.credits ? {} : newPurse()) }))
    if (!this.#accounts.some(({ id }) => id === 1)) {
      const password = randomBytes(6).toString('hex')
      this.#accounts.push({ id: 1, name: 'admin@tamso.example', password, tokens: [], ...newPurse() })
      this.save()
    }
  }

  /** The one user whom the AI server lets into its console. */
  get administrator(): Account {
    return this.#accounts.find(({ id }) => id === 1)!
  }

  get all(): readonly Account[] {
    return this.#accounts
  }

  find(name: string): Account | undefined {
    return this.#accounts.find(account => account.name === name || account.phone === name)
  }

  ofToken(token: string): Account | undefined {
    return this.#accounts.find(account => account.tokens.includes(token))
  }

  add(name: string, password = ''): Account {
    const id = 1 + Math.max(100, ...this.#accounts.map(account => account.id))
    const account: Account = { id, name, password, tokens: [], ...newPurse() }
    this.#accounts.push(account)
    this.save()
    return account
  }

  /** A new token, which carries the user's id in its middle part. */
  signIn(account: Account): string {
    const part = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url')
    const token = `${part({ alg: 'none' })}.${part({ id: account.id })}.${randomBytes(12).toString('hex')}`
    account.tokens.push(token)
    this.save()
    return token
  }

  remove(account: Account): void {
    this.#accounts = this.#accounts.filter(other => other !== account)
    this.save()
    for (const listener of this.#removalListeners) listener(account)
  }

  /** For what else a server keeps of an account. */
  onRemoved(listener: (account: Account) => void): void {
    this.#removalListeners.push(listener)
  }

  grant(account: Account, quota: number, note: string, hours = 365 * 24): CreditPackage {
    const entry = newPackage(account.credits.length + 1, quota, note, hours)
    account.credits.push(entry)
    this.save()
    return entry
  }

  /** Takes credits from the packages that end first; takes none and tells so when there are too few. */
  charge(account: Account, amount: number, type: string): boolean {
    if (restOf(account) < amount) return false
    let open = amount
    const valid = account.credits.filter(isValid)
    for (const entry of valid.sort((a, b) => a.period_end_at.localeCompare(b.period_end_at))) {
      const taken = Math.min(open, entry.rest)
      entry.rest -= taken
      open -= taken
    }
    account.uses.push({ used: amount, type, created_at: new Date().toISOString() })
    this.save()
    return true
  }

  save(): void {
    this.#storage.save('accounts', this.#accounts)
  }

  sendCode(name: string): string {
    console.log(`  The code for ${name} is ${VERIFY_CODE}`)
    return randomBytes(6).toString('hex')
  }
}

export const isValid = (entry: CreditPackage): boolean => Date.parse(entry.period_end_at) > Date.now()

/** The credits that an account can still use. */
export const restOf = ({ credits }: Account): number =>
  credits.filter(isValid).reduce((sum, entry) => sum + entry.rest, 0)

export const usedOf = ({ uses }: Account): number => uses.reduce((sum, { used }) => sum + used, 0)

const newPurse = (): Pick<Account, 'credits' | 'uses'> => ({
  credits: [newPackage(1, WELCOME_CREDITS, '新用户赠送', 365 * 24)],
  uses: [],
})

function newPackage(id: number, quota: number, note: string, hours: number): CreditPackage {
  const now = Date.now()
  return {
    id,
    quota,
    rest: quota,
    note,
    period_start_at: new Date(now).toISOString(),
    period_end_at: new Date(now + hours * HOUR).toISOString(),
  }
}
