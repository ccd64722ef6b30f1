/** JSON with whole numbers of any length: beyond 2^53 they are read and written as `bigint`. */

/** Texts are matched too, so that the digits inside them are passed over. */
const TEXT_OR_LONG_INTEGER = /"[^"\\]*(?:\\.[^"\\]*)*"|(?<![\d.])-?\d{16,}(?![\d.eE])/gs
const MARK = '\0bigint:'
const MARK_IN_JSON = '\\u0000bigint:'

export function decodeJson(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text)
  const marked = text.replace(TEXT_OR_LONG_INTEGER, match =>
    match.startsWith('"') || Number.isSafeInteger(Number(match)) ? match : `"${MARK_IN_JSON}${match}"`,
  )
  return JSON.parse(marked, (_key, value) =>
    typeof value === 'string' && value.startsWith(MARK) ? BigInt(value.slice(MARK.length)) : value,
  )
}

export function encodeJson(value: unknown): string {
  const marked = JSON.stringify(value, (_key, member) =>
    typeof member === 'bigint' ? `${MARK}${member}` : member,
  )
  return marked.replace(/"\\u0000bigint:(-?\d+)"/g, '$1')
}
