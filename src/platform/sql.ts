/** One SQLite database, wherever it lives. 64-bit integers above 2^53 arrive as `bigint`. */
export type SqlValue = string | number | bigint | null | Uint8Array
export type SqlRow = Readonly<Record<string, SqlValue>>

export interface SqlStatement {
  readonly sql: string
  readonly values?: readonly SqlValue[]
}

export interface SqlResult {
  readonly changes: number
  readonly lastInsertId: number | bigint
}

export interface SqlDatabase {
  readonly path: string
  /** Runs one statement, or several without values. */
  run(sql: string, values?: readonly SqlValue[]): Promise<SqlResult>
  /** Runs a statement that only takes something away. It must succeed on a full disk, too. */
  erase(sql: string, values?: readonly SqlValue[]): Promise<SqlResult>
  all(sql: string, values?: readonly SqlValue[]): Promise<SqlRow[]>
  /** Runs the statements in one transaction: all of them take effect, or none. */
  batch(statements: readonly SqlStatement[]): Promise<void>
  close(): Promise<void>
}
