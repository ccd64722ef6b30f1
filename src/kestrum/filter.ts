/** The conditions that a query can set on its records. */
import { safeCompare, valuesAreEquals } from './compare'
import { FieldPath, type FieldSource } from './field-path'
import { isMap } from './values'

/**
 * Finder calls `matchesRecord` for each record it tests, so an implementation has to answer at
 * once, without a promise.
 */
export abstract class Filter {
  abstract matchesRecord(record: FieldSource): boolean
  abstract toString(): string

  /** The field has this value; given null, the field is null or missing. "tags.@" looks at each entry of a list. */
  static equals(field: string, value: unknown): Filter {
    return new KestrumEqualsFilter(field, value)
  }

  static lessThanOrEquals(field: string, value: unknown): Filter {
    return new KestrumFilterPredicate(field, '<=', value)
  }
}

export class KestrumEqualsFilter extends Filter {
  readonly #field: FieldPath
  readonly #value: unknown

  constructor(field: string, value: unknown) {
    super()
    this.#field = new FieldPath(field)
    // An undefined value becomes null, so both ask for a field that is null or missing.
    this.#value = value ?? null
  }

  matchesRecord(record: FieldSource): boolean {
    // `someValue` is false for a record that is no map, whereas `read` gives null there, so such a
    // record matches too.
    if (this.#value === null) return (this.#field.read(record) ?? null) === null
    // With tags ["a", "b"], "tags.@" tests "a", then "b", and one match is enough.
    return this.#field.someValue(record, value => valuesAreEquals(value, this.#value))
  }

  toString(): string {
    return `${this.#field.text} == ${this.#value}`
  }
}

/** `order` is missing where the two values cannot be compared. */
const OPERATIONS = {
  '!=': (_order: number | undefined, equal: boolean) => !equal,
  '<': (order: number | undefined) => order !== undefined && order < 0,
  '<=': (order: number | undefined, equal: boolean) => equal || (order !== undefined && order < 0),
  '>': (order: number | undefined) => order !== undefined && order > 0,
  '>=': (order: number | undefined, equal: boolean) => equal || (order !== undefined && order > 0),
} as const

/**
 * Taken from the table's keys, so a new operation needs only its entry there.
 */
export type FilterOperation = keyof typeof OPERATIONS

export class KestrumFilterPredicate extends Filter {
  readonly #field: FieldPath
  readonly #operation: FilterOperation
  readonly #value: unknown

  constructor(field: string, operation: FilterOperation, value: unknown) {
    super()
    this.#field = new FieldPath(field)
    this.#operation = operation
    this.#value = value
  }

  matchesRecord(record: FieldSource): boolean {
    // A record that is no map fails here under every operation, even "!=".
    if (!isMap(record.rawValue)) return false
    const value = this.#field.read(record)
    // For "<=" and 5, a field of 3 matches by its order and 5 by equality; without an order, only
    // equality can decide.
    return OPERATIONS[this.#operation](safeCompare(value, this.#value), valuesAreEquals(value, this.#value))
  }

  toString(): string {
    return `${this.#field.text} ${this.#operation} ${this.#value}`
  }
}
