import { expect, test } from 'vitest'
import { decodeJson, encodeJson } from './json'

test('long numbers come back whole, and no text is taken for one', () => {
  const text = '{"id":2305843009213693953,"text":"\\u0000bigint:1 12345678901234567890"}'
  const value = { id: 2305843009213693953n, text: '\0bigint:1 12345678901234567890' }
  expect(decodeJson(text)).toEqual(value)
  expect(encodeJson(value)).toBe(text)
  expect(encodeJson({ text: '\0bigint:1' })).toBe('{"text":"\\u0000bigint:1"}')
})
