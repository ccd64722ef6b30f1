/** How a path carries its parameters: what the table of paths is written with. */

export class RouteError extends Error {
  override readonly name = 'RouteError'
}

/** One parameter of a path. Links give it as the type that the screen receives. */
export interface Parameter<T = unknown, IsOptional extends boolean = boolean> {
  /** As it stands in the path's pattern, else in its query. */
  readonly name: string
  /** Reads the decoded text; throws a `RouteError` when the page cannot be built with it. */
  readonly read: (value: string | undefined) => T
  /** The part of the query that a link from outside gets for this parameter; without it, what it gives itself. */
  readonly fromOutside?: (value: string) => Readonly<Record<string, string>>
  /** The screen shows it as the application's own words: only the application and its servers may choose them. */
  readonly isOwnText?: boolean
  /** Only tells the compiler whether a link may leave it out. */
  readonly isOptional?: IsOptional
}

const WHOLE_NUMBER = /^[+-]?\d+$/

export const isWholeNumber = (value: string): boolean => WHOLE_NUMBER.test(value)

function required(value: string | undefined, name: string): string {
  if (value === undefined) throw new RouteError(`The parameter "${name}" is missing.`)
  return value
}

/** A missing text gives `whenMissing`; without that it is required. */
export function text(name: string): Parameter<string, false>
export function text<M extends string | undefined>(name: string, whenMissing: M): Parameter<string | M, true>
export function text(name: string, ...whenMissing: readonly (string | undefined)[]): Parameter {
  return { name, read: value => value ?? (whenMissing.length > 0 ? whenMissing[0] : required(value, name)) }
}

/** A missing number gives `whenMissing`, a malformed one `whenMalformed`; without them it is required. */
export function integer(name: string): Parameter<number, false>
export function integer<M extends number | undefined, F extends number | undefined = M>(
  name: string,
  whenMissing: M,
  whenMalformed?: F,
): Parameter<number | M | F, true>
export function integer(name: string, ...otherwise: readonly (number | undefined)[]): Parameter {
  return {
    name,
    read(value) {
      if (value !== undefined && isWholeNumber(value)) return Number(value)
      if (otherwise.length > 0) return value === undefined ? otherwise[0] : otherwise.at(-1)
      const given = required(value, name)
      throw new RouteError(`The parameter "${name}" must be a whole number, but is "${given}".`)
    },
  }
}

/** Any text but the other one's name gives `otherwise`. */
export function flag(name: string, otherwise = false): Parameter<boolean, true> {
  return { name, read: value => (value === String(!otherwise) ? !otherwise : otherwise) }
}
