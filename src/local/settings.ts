/** The settings: texts under text keys, answered from memory and written through to "system.db". */
import { callAll, Lock } from '../base'
import type { SqlDatabase } from '../platform'

type SettingListener = (key: string, value: string) => void

const WRITE =
  'INSERT INTO settings (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value'

export class SettingRepository {
  readonly #database: SqlDatabase
  readonly #values: Map<string, string>
  readonly #writing = new Lock()
  #listeners: readonly SettingListener[] = []

  private constructor(database: SqlDatabase, values: Map<string, string>) {
    this.#database = database
    this.#values = values
  }

  /** For a first start: there is nothing to read. */
  static empty(database: SqlDatabase): SettingRepository {
    return new SettingRepository(database, new Map())
  }

  static async load(database: SqlDatabase): Promise<SettingRepository> {
    const rows = await database.all('SELECT key, value FROM settings')
    return new SettingRepository(database, new Map(rows.map(row => [String(row.key), String(row.value)])))
  }

  get(key: string): string | undefined {
    return this.#values.get(key)
  }

  stringDefault(key: string, whenMissing: string): string {
    return this.get(key) ?? whenMissing
  }

  /** True for the very text "true" alone. */
  boolDefault(key: string): boolean {
    return this.get(key) === 'true'
  }

  /** 0 for what is not a whole decimal number. */
  intDefault(key: string): number {
    const text = this.get(key)?.trim() ?? ''
    return /^[+-]?\d+$/.test(text) ? Number(text) : 0
  }

  doubleDefault(key: string, whenMissing: number): number {
    const text = this.get(key)?.trim() ?? ''
    const value = Number(text)
    return text === '' || Number.isNaN(value) ? whenMissing : value
  }

  /**
   * Readers see the value at once; completes when it is written and the listeners know. Should the disk refuse it, it
   * holds until the end of the process.
   */
  async set(key: string, value: string): Promise<void> {
    this.#values.set(key, value)
    await this.#writing.run(async () => {
      try {
        // An emptied setting may be a user's who leaves.
        await this.#database[value === '' ? 'erase' : 'run'](WRITE, [key, value])
      } finally {
        callAll(this.#listeners, key, value)
      }
    })
  }

  /** Changes what belongs together: all of it is written or nothing, and then the listeners know. */
  async setAll(values: Readonly<Record<string, string>>): Promise<void> {
    const entries = Object.entries(values)
    for (const [key, value] of entries) this.#values.set(key, value)
    await this.#writing.run(async () => {
      try {
        await this.#database.batch(entries.map(entry => ({ sql: WRITE, values: entry })))
      } finally {
        for (const [key, value] of entries) callAll(this.#listeners, key, value)
      }
    })
  }

  /** Calls the listener after each change, in the order of subscription, until the returned function is called. */
  listen(listener: SettingListener): () => void {
    this.#listeners = [...this.#listeners, listener]
    return () => {
      this.#listeners = this.#listeners.filter(other => other !== listener)
    }
  }
}
