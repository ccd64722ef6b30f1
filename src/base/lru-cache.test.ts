import { expect, test } from 'vitest'
import { LRUCache } from './lru-cache'

test('the eleventh entry closes the one that was used longest ago', () => {
  const closed: number[] = []
  const cache = new LRUCache<number, { close(): void }>()
  const put = (key: number) => cache.put(key, { close: () => closed.push(key) })
  for (let key = 1; key <= 10; key++) put(key)
  cache.get(1)
  put(3)
  expect(closed).toEqual([])
  put(11)
  expect([closed, cache.length, cache.containsKey(1)]).toEqual([[2], 10, true])
})

test('an entry in use is not closed, and those behind it are', () => {
  const closed: number[] = []
  const inUse = new Set([1, 2])
  const cache = new LRUCache<number, { key: number; close(): void }>(({ key }) => !inUse.has(key))
  const put = (key: number) => cache.put(key, { key, close: () => closed.push(key) })
  for (let key = 1; key <= 11; key++) put(key)
  expect(closed).toEqual([3])
  inUse.clear()
  put(12)
  expect([closed, cache.length]).toEqual([[3, 1], 10])
})
