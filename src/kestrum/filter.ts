/** The conditions that a query can set on its records. */
import { safeCompare, valuesAreEquals } from './compare'
import { FieldPath, type FieldSource } from './field-path'
import { isMap } from './values'

export abstract class Filter {
  abstract matchesRecord(record: FieldSource): boolean
  abstract toString(): string

  /** The field has this value; given null, the field is null or missing. "tags.@" looks at each entry of a list. */
  static equals(field: string, value: unknown): Filter {
    return new KestrumEqualsFilter(field, value)
  }

  static lessThanOrEquals(field: string, value: unknown): Filter {
    return new KestrumFilterPredicate(field, value)
  }
}

class KestrumEqualsFilter extends Filter {
  readonly #field: FieldPath
  readonly #value: unknown

  constructor(field: string, value: unknown) {
    super()
    this.#field = new FieldPath(field)
    this.#value = value ?? null
  }

  matchesRecord(record: FieldSource): boolean {
    if (this.#value === null) return (this.#field.read(record) ?? null) === null
    return this.#field.someValue(record, value => valuesAreEquals(value, this.#value))
  }

  toString(): string {
    return `${this.#field.text} == ${this.#value}`
  }
}

class KestrumFilterPredicate extends Filter {
  readonly #field: FieldPath
  readonly #value: unknown

  constructor(field: string, value: unknown) {
    super()
    this.#field = new FieldPath(field)
    this.#value = value
  }

  /** A value that cannot be compared does not match. */
  matchesRecord(record: FieldSource): boolean {
    if (!isMap(record.rawValue)) return false
    const value = this.#field.read(record)
    return valuesAreEquals(value, this.#value) || (safeCompare(value, this.#value) ?? 1) < 0
  }

  toString(): string {
    return `${this.#field.text} <= ${this.#value}`
  }
}
