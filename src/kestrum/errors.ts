/** The errors that the document database throws. */
export class DatabaseException extends Error {
  override readonly name = 'DatabaseException'
  readonly code: number

  constructor(code: number, message: string) {
    super(message)
    this.code = code
  }

  static notFound(path: string): DatabaseException {
    return new DatabaseException(1, `Database (open existing or read-only) ${path} not found`)
  }

  static closed(): DatabaseException {
    return new DatabaseException(3, 'database is closed')
  }

  override toString(): string {
    return `[${this.code}] ${this.message}`
  }
}

/** Something was asked for at a time or of an object that does not allow it. */
export class StateError extends Error {
  override readonly name = 'StateError'
}

/** A value that the database cannot take; `value` is the value at fault. */
export class InvalidArgumentError extends Error {
  override readonly name = 'InvalidArgumentError'
  readonly value: unknown

  constructor(message: string, value?: unknown) {
    super(message)
    this.value = value
  }
}
