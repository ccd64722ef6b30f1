/** The shape of the route table: which path opens which screen, and how its parameters are read. */
import { type ComponentType, createElement, type ReactElement } from 'react'

/** A path that has been asked for, matched and percent-decoded. */
export interface RouteLocation {
  /** The whole path with its query, as it was asked for. */
  readonly path: string
  readonly parameters: Readonly<Record<string, string>>
  readonly query: URLSearchParams
}

/** Reads one value out of a location; throws a `RouteError` when the page cannot be built without it. */
export type Decoder<T> = (location: RouteLocation) => T

export interface OpenedRoute {
  /** The decoded parameters: the properties the screen is given. */
  readonly parameters: object
  /** Loads the screen's code and gives the screen with its properties. */
  readonly load: () => Promise<ReactElement>
}

export interface RouteEntry {
  /** A segment that begins with a colon is a parameter: "/room/:room_id/chat". */
  readonly path: string
  /** Shown in the app bar while the screen is being loaded. */
  readonly title: string
  /** Decodes the parameters; throws when one is missing or malformed. */
  readonly open: (location: RouteLocation) => OpenedRoute
}

export class RouteError extends Error {
  override readonly name = 'RouteError'
}

/** One row of the table. The screen's properties are exactly what `parameters` decodes. */
export function route<P extends object>(row: {
  readonly path: string
  readonly title: string
  readonly parameters: { readonly [K in keyof P]: Decoder<P[K]> }
  readonly screen: () => Promise<ComponentType<P>>
}): RouteEntry {
  return {
    path: row.path,
    title: row.title,
    open(location) {
      const parameters = {} as P
      for (const key of Object.keys(row.parameters) as (keyof P)[]) {
        parameters[key] = row.parameters[key](location)
      }
      return { parameters, load: async () => createElement(await row.screen(), parameters) }
    },
  }
}

/** Finds the first row whose pattern fits. */
export function matchRoute(
  routes: readonly RouteEntry[],
  path: string,
): { readonly entry: RouteEntry; readonly location: RouteLocation } {
  const [pathname = '', ...rest] = path.split('?')
  const segments = pathname.split('/')
  for (const entry of routes) {
    const parameters = matchSegments(entry.path.split('/'), segments)
    if (parameters) {
      return { entry, location: { path, parameters, query: new URLSearchParams(rest.join('?')) } }
    }
  }
  throw new RouteError(`no routes for location: ${path}`)
}

function matchSegments(pattern: readonly string[], segments: readonly string[]) {
  if (pattern.length !== segments.length) return undefined
  const parameters: Record<string, string> = {}
  for (const [index, part] of pattern.entries()) {
    const segment = segments[index]!
    if (!part.startsWith(':')) {
      if (part !== segment) return undefined
    } else if (segment === '') return undefined
    else parameters[part.slice(1)] = decodeURIComponent(segment)
  }
  return parameters
}

const DECIMAL_INTEGER = /^[+-]?\d+$/

function required(value: string | null | undefined, name: string): string {
  if (value === null || value === undefined) throw new RouteError(`The parameter "${name}" is missing.`)
  return value
}

function integer(value: string, name: string): number {
  if (!DECIMAL_INTEGER.test(value)) {
    throw new RouteError(`The parameter "${name}" must be a whole number, but is "${value}".`)
  }
  return Number(value)
}

/** The decoders that the table is written with. */
export const read = {
  pathText:
    (name: string): Decoder<string> =>
    ({ parameters }) =>
      required(parameters[name], name),
  pathInteger:
    (name: string): Decoder<number> =>
    ({ parameters }) =>
      integer(required(parameters[name], name), name),
  queryText:
    (name: string): Decoder<string> =>
    ({ query }) =>
      required(query.get(name), name),
  queryInteger:
    (name: string): Decoder<number> =>
    ({ query }) =>
      integer(required(query.get(name), name), name),
  /** A missing text gives the fallback. */
  optionalText:
    <F = undefined>(name: string, fallback?: F): Decoder<string | F> =>
    ({ query }) =>
      query.get(name) ?? (fallback as F),
  /** A missing integer gives `whenMissing`, a malformed one `whenMalformed`. */
  optionalInteger:
    <M = undefined, F = M>(name: string, whenMissing?: M, whenMalformed?: F): Decoder<number | M | F> =>
    ({ query }) => {
      const value = query.get(name)
      if (value === null) return whenMissing as M
      return DECIMAL_INTEGER.test(value) ? Number(value) : (whenMalformed as F)
    },
  /** True when the text is exactly "true". */
  flag:
    (name: string): Decoder<boolean> =>
    ({ query }) =>
      query.get(name) === 'true',
}

/** Writes a path with its query, percent-encoded; values that are not there are left out. */
export function pathWith(
  path: string,
  query: Readonly<Record<string, string | number | boolean | undefined>>,
): string {
  const parts = Object.entries(query)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`)
  return parts.length === 0 ? path : `${path}?${parts.join('&')}`
}
