/** Links between the pages, which the compiler compares with the table of paths, and links that come from outside. */
import { logger } from '../../base'
import { type Parameter, RouteError } from './parameters'
import { PATHS } from './paths'

export type Path = keyof typeof PATHS

type Value<P> = P extends Parameter<infer T> ? T : never
type Required<Table> = {
  [K in keyof Table]: Table[K] extends { readonly isOptional?: false } ? K : never
}[keyof Table]

/** What the screen of a path is given. */
export type PathParameters<P extends Path> = {
  readonly [K in keyof (typeof PATHS)[P]]: Value<(typeof PATHS)[P][K]>
}

/** What a link to a path has to give, and what it may. */
type LinkParameters<P extends Path> = {
  readonly [K in Required<(typeof PATHS)[P]>]: PathParameters<P>[K]
} & {
  readonly [K in Exclude<keyof PathParameters<P>, Required<(typeof PATHS)[P]>>]?: PathParameters<P>[K]
}

/** A path that needs no parameters is a link as it stands. */
type BarePath = { [P in Path]: [Required<(typeof PATHS)[P]>] extends [never] ? P : never }[Path]

declare const BUILT: unique symbol

/** An address within the application: a bare path, or what `linkTo` and `linkFromOutside` give. */
export type Link = BarePath | (string & { readonly [BUILT]: true })

/** Writes a link with its parameters. Those that are undefined are left out. */
export function linkTo<P extends Path>(
  path: P,
  ...[parameters]: P extends BarePath ? [parameters?: LinkParameters<P>] : [parameters: LinkParameters<P>]
): Link {
  const table: ParameterTable = PATHS[path]
  const values = Object.entries(parameters ?? {}).filter(([, value]) => value !== undefined)
  return write(path, Object.fromEntries(values.map(([key, value]) => [table[key]!.name, textOf(value)])))
}

type ParameterTable = Readonly<Record<string, Parameter>>

const textOf = (value: unknown): string => (typeof value === 'object' ? JSON.stringify(value) : String(value))

/** Values that the path itself has no place for go into its query. */
function write(path: Path, values: Readonly<Record<string, string>>): Link {
  const query = new Map(Object.entries(values).map(([name, value]) => [name, encodeURIComponent(value)]))
  const filled = path.replace(/:(\w+)/g, (_, name: string) => {
    const value = query.get(name) ?? ''
    query.delete(name)
    return value
  })
  const parts = [...query].map(([name, value]) => `${encodeURIComponent(name)}=${value}`)
  return (parts.length === 0 ? filled : `${filled}?${parts.join('&')}`) as Link
}

/**
 * The link for an address that the phone, an article, an announcement or an answer gives. It opens the same screen, but
 * the screen does nothing by itself and says nothing in the application's name: the table of paths tells for each
 * parameter what is left of it.
 */
export const linkFromOutside = (address: string): Link => withoutActions(address, false)

/** The same for an address that the application's own servers give: it may bring words for the screen. */
export const linkFromServer = (address: string): Link => withoutActions(address, true)

function withoutActions(address: string, mayBringText: boolean): Link {
  const found = matchPath(address)
  // The page stack tells what is wrong with it.
  if (!found) return address as Link
  const values: Record<string, string> = {}
  for (const { name, fromOutside, isOwnText } of Object.values<Parameter>(PATHS[found.path])) {
    const value = found.values(name)
    if (value === undefined || (isOwnText && !mayBringText)) continue
    try {
      Object.assign(values, fromOutside ? fromOutside(value) : { [name]: value })
    } catch (error) {
      logger.warn(`A link from outside has an unreadable "${name}"`, error)
    }
  }
  return write(found.path, values)
}

interface OpenedPath {
  readonly path: Path
  /** The properties of its screen. */
  readonly parameters: object
}

/** Finds the path that a link leads to and reads its parameters; throws when there is none, or one is unreadable. */
export function openPath(link: string): OpenedPath {
  const found = matchPath(link)
  if (!found) throw new RouteError(`no routes for location: ${link}`)
  const table = Object.entries<Parameter>(PATHS[found.path])
  return {
    path: found.path,
    parameters: Object.fromEntries(
      table.map(([key, parameter]) => [key, parameter.read(found.values(parameter.name))]),
    ),
  }
}

interface MatchedPath {
  readonly path: Path
  /** A parameter's decoded text, by its name. */
  readonly values: (name: string) => string | undefined
}

/** The first path of the table that fits. */
function matchPath(link: string): MatchedPath | undefined {
  const [pathname = '', ...rest] = link.split('?')
  const segments = pathname.split('/')
  const query = new URLSearchParams(rest.join('?'))
  for (const path of Object.keys(PATHS) as Path[]) {
    const inPath = matchSegments(path.split('/'), segments)
    if (inPath) return { path, values: name => inPath.get(name) ?? query.get(name) ?? undefined }
  }
  return undefined
}

function matchSegments(
  pattern: readonly string[],
  segments: readonly string[],
): ReadonlyMap<string, string> | undefined {
  if (pattern.length !== segments.length) return undefined
  const parameters = new Map<string, string>()
  for (const [index, part] of pattern.entries()) {
    const segment = segments[index]!
    if (!part.startsWith(':')) {
      if (part !== segment) return undefined
    } else if (segment === '') return undefined
    else parameters.set(part.slice(1), decoded(segment))
  }
  return parameters
}

/** What is wrongly encoded stays as it is, like in a query. */
function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment)
  } catch (error) {
    if (error instanceof URIError) return segment
    throw error
  }
}
