/** How a SQLite database of the WebAssembly build runs the statements of `SqlDatabase`. */
import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { SqlResult, SqlRow, SqlStatement, SqlValue } from './sql'

export function runStatement(
  sqlite: Sqlite3Static,
  database: Database,
  sql: string,
  values: readonly SqlValue[] = [],
): SqlResult {
  execute(database, sql, values)
  const id = sqlite.capi.sqlite3_last_insert_rowid(database)
  return { changes: Number(database.changes()), lastInsertId: plainNumber(id) }
}

export function queryRows(database: Database, sql: string, values: readonly SqlValue[] = []): SqlRow[] {
  const bind = values.length > 0 ? { bind: [...values] } : {}
  return database.exec({ sql, ...bind, rowMode: 'object', returnValue: 'resultRows' }) as SqlRow[]
}

export function runBatch(database: Database, statements: readonly SqlStatement[]): void {
  database.transaction('IMMEDIATE', () => {
    for (const { sql, values = [] } of statements) execute(database, sql, values)
  })
}

function execute(database: Database, sql: string, values: readonly SqlValue[]): void {
  if (values.length > 0) database.exec({ sql, bind: [...values] })
  else database.exec(sql)
}

function plainNumber(value: number | bigint): number | bigint {
  const number = Number(value)
  return Number.isSafeInteger(number) ? number : value
}
