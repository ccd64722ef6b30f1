/** SQLite databases in the memory of a Node process, for tests. */
import initSqlite, { type Database, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { SqlDatabase, SqlResult, SqlRow, SqlStatement, SqlValue } from '../sql'
import { queryRows, runBatch, runStatement } from '../sqlite'

/**
 * The promise is kept, not its result, so calls that overlap while the module is still loading
 * share one initialisation.
 */
let sqlite: Promise<Sqlite3Static> | undefined

/** An empty database, or one with the content of an existing file. */
export async function nodeDatabase(path = ':memory:', content?: Uint8Array): Promise<NodeDatabase> {
  sqlite ??= initSqlite()
  return new NodeDatabase(await sqlite, path, content)
}

export class NodeDatabase implements SqlDatabase {
  readonly path: string
  readonly #sqlite: Sqlite3Static
  readonly #database: Database

  constructor(sqlite: Sqlite3Static, path: string, content?: Uint8Array) {
    this.path = path
    this.#sqlite = sqlite
    // The database opens in memory whatever `path` says; the path is only kept as a property, and
    // no file of that name is read or made.
    this.#database = new sqlite.oo1.DB(':memory:')
    if (content) this.#load(content)
  }

  /**
   * SQLite works synchronously here. Being `async` turns whatever it throws into a rejected
   * promise, so callers handle errors in one way.
   */
  async run(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return runStatement(this.#sqlite, this.#database, sql, values)
  }

  erase(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return this.run(sql, values)
  }

  async all(sql: string, values?: readonly SqlValue[]): Promise<SqlRow[]> {
    return queryRows(this.#database, sql, values)
  }

  async batch(statements: readonly SqlStatement[]): Promise<void> {
    runBatch(this.#database, statements)
  }

  async close(): Promise<void> {
    this.#database.close()
  }

  /** What the file would hold: opening a database with it is a restart. */
  content(): Uint8Array {
    return this.#sqlite.capi.sqlite3_js_db_export(this.#database)
  }

  /**
   * Copies the bytes into the WebAssembly heap and makes them the `main` database. With
   * FREEONCLOSE the copy belongs to SQLite, which frees it, so it must not be freed here.
   * RESIZEABLE lets the database grow beyond `size`; without it, inserts would fail once the given
   * pages were full. `checkRc` throws on any result code but success.
   */
  #load(content: Uint8Array): void {
    const { capi, wasm } = this.#sqlite
    const memory = wasm.allocFromTypedArray(content)
    const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE
    const size = content.length
    this.#database.checkRc(
      capi.sqlite3_deserialize(this.#database.pointer!, 'main', memory, size, size, flags),
    )
  }
}
