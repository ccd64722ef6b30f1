/** The settings: texts under text keys, answered from memory and written through to "system.db". */
import { callAll, Lock } from '../base'
import type { SqlDatabase } from '../platform'
import type { SettingKey, SettingOf } from './stored-keys'

type SettingListener = (key: SettingKey, value: string) => void

const WRITE =
  'INSERT INTO settings (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value'

export class SettingRepository {
  readonly #database: SqlDatabase
  readonly #values: Map<SettingKey, string>
  readonly #writing = new Lock()
  #listeners: readonly SettingListener[] = []

  private constructor(database: SqlDatabase, values: Map<SettingKey, string>) {
    this.#database = database
    this.#values = values
  }

  /** For a first start: there is nothing to read. */
  static empty(database: SqlDatabase): SettingRepository {
    return new SettingRepository(database, new Map())
  }

  static async load(database: SqlDatabase): Promise<SettingRepository> {
    const rows = await database.all('SELECT key, value FROM settings')
    return new SettingRepository(
      database,
      new Map(rows.map(row => [row.key as SettingKey, String(row.value)])),
    )
  }

  get(key: SettingKey): string | undefined {
    return this.#values.get(key)
  }

  stringDefault(key: SettingKey, whenMissing: string): string {
    return this.get(key) ?? whenMissing
  }

  /** True for the very text "true" alone. */
  boolDefault(key: SettingOf<'boolean'>): boolean {
    return this.get(key) === 'true'
  }

  /** 0 for what is not a whole decimal number. */
  intDefault(key: SettingOf<'integer'>): number {
    const text = this.get(key)?.trim() ?? ''
    return /^[+-]?\d+$/.test(text) ? Number(text) : 0
  }

  doubleDefault(key: SettingOf<'number'>, whenMissing: number): number {
    const text = this.get(key)?.trim() ?? ''
    const value = Number(text)
    return text === '' || Number.isNaN(value) ? whenMissing : value
  }

  /**
   * Readers see the value at once; completes when it is written and the listeners know. Should the disk refuse it, it
   * holds until the end of the process.
   */
  async set(key: SettingKey, value: string): Promise<void> {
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
  async setAll(values: Readonly<Partial<Record<SettingKey, string>>>): Promise<void> {
    const entries = Object.entries(values) as [SettingKey, string][]
    for (const [key, value] of entries) this.#values.set(key, value)
    await this.#writing.run(async () => {
      try {
        await this.#database.batch(entries.map(entry => ({ sql: WRITE, values: entry })))
      } finally {
        for (const [key, value] of entries) callAll(this.#listeners, key, value)
      }
    })
  }

  /** Deletes all that the test finds, in one step: from now on they read as empty. */
  async forget(isDue: (key: SettingKey, value: string) => boolean): Promise<void> {
    const keys = [...this.#values]
      .filter(([key, value]) => value !== '' && isDue(key, value))
      .map(([key]) => key)
    if (keys.length === 0) return
    for (const key of keys) this.#values.set(key, '')
    await this.#writing.run(async () => {
      try {
        await this.#database.erase(`DELETE FROM settings WHERE key IN (${keys.map(() => '?')})`, keys)
      } finally {
        for (const key of keys) callAll(this.#listeners, key, '')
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
