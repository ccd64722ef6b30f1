/** How values travel through the JSON of the file: custom types become maps with one "@" entry, and back. */
import { Blob } from './blob'
import { Timestamp } from './timestamp'
import { isMap, type KestrumMap, looksLikeCustomType, setMember } from './values'

interface KestrumTypeAdapter {
  readonly name: string
  encode(value: unknown): string | undefined
  decode(text: string): unknown
}

const ADAPTERS: readonly KestrumTypeAdapter[] = [
  {
    name: 'Timestamp',
    encode: value => (value instanceof Timestamp ? value.toIso8601String() : undefined),
    decode: text => Timestamp.parse(text),
  },
  {
    name: 'Blob',
    encode: value => (value instanceof Blob ? value.toBase64() : undefined),
    decode: text => Blob.fromBase64(text),
  },
]

/** The JSON form of a stored value. What needs no change is given back as the very same object. */
export function toJsonEncodable(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return convertList(value, toJsonEncodable)
  if (isMap(value)) return looksLikeCustomType(value) ? { '@': value } : convertMap(value, toJsonEncodable)
  for (const adapter of ADAPTERS) {
    const text = adapter.encode(value)
    if (text !== undefined) return { [`@${adapter.name}`]: text }
  }
  return value
}

/** The value that a JSON form stands for; a custom type that cannot be read stays the map that it is. */
export function fromJsonEncodable(value: unknown): unknown {
  if (Array.isArray(value)) return convertList(value, fromJsonEncodable)
  if (!isMap(value)) return value
  if (looksLikeCustomType(value)) {
    const [key, content] = Object.entries(value)[0]!
    if (key === '@') return content
    const adapter = ADAPTERS.find(({ name }) => key === `@${name}`)
    if (adapter && typeof content === 'string') {
      try {
        return adapter.decode(content)
      } catch {
        return value
      }
    }
  }
  return convertMap(value, fromJsonEncodable)
}

function convertList(list: readonly unknown[], convert: (value: unknown) => unknown): unknown {
  const converted = list.map(convert)
  return converted.some((entry, index) => entry !== list[index]) ? converted : list
}

function convertMap(map: KestrumMap, convert: (value: unknown) => unknown): unknown {
  let copy: Record<string, unknown> | undefined
  for (const key of Object.keys(map)) {
    const converted = convert(map[key])
    if (converted === map[key]) continue
    copy ??= { ...map }
    setMember(copy, key, converted)
  }
  return copy ?? map
}
