/** The accounts of a stand-in server: who has signed up, and which tokens stand for whom. */
import { randomBytes } from 'node:crypto'
import type { StandIn } from './stand-in'

export interface Account {
  readonly id: number
  /** A mail address, a telephone number, or the name of a WeChat account. */
  readonly name: string
  password: string
  tokens: string[]
}

/** Every code that a stand-in "sends". It also prints it, as the mail would. */
export const VERIFY_CODE = '123456'

export class Accounts {
  /** For what else the server keeps of an account. */
  onRemoved: (account: Account) => void = () => undefined
  readonly #server: StandIn
  #accounts: Account[]

  constructor(server: StandIn) {
    this.#server = server
    this.#accounts = server.load<Account[]>('accounts', [])
  }

  find(name: string): Account | undefined {
    return this.#accounts.find(account => account.name === name)
  }

  ofToken(token: string): Account | undefined {
    return this.#accounts.find(account => account.tokens.includes(token))
  }

  add(name: string, password = ''): Account {
    const id = 1 + Math.max(100, ...this.#accounts.map(account => account.id))
    const account: Account = { id, name, password, tokens: [] }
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
    this.onRemoved(account)
  }

  save(): void {
    this.#server.save('accounts', this.#accounts)
  }

  sendCode(name: string): string {
    console.log(`  The code for ${name} is ${VERIFY_CODE}`)
    return randomBytes(6).toString('hex')
  }
}
