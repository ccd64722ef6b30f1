/*
 * Checks searches and live queries on databases opened over `MemoryFiles`. A helper opens a new
 * database for each case and fills the `notes` store. Expected results are mostly lists of keys,
 * which follow from the order of adding. The later tests listen to a finder's snapshots, commit
 * changes, and compare what arrives with fixed keys or with a new search.
 */
import { expect, test } from 'vitest'
import { MemoryFiles } from '../platform/recording'
import {
  Blob,
  DatabaseFactoryIo,
  Filter,
  Finder,
  intMapStoreFactory,
  type KestrumMap,
  SortOrder,
  Timestamp,
} from '.'

const notes = intMapStoreFactory.store('notes')

/**
 * The store counts its whole-number keys up from 1, so the value at index i gets key i + 1. The
 * expected keys below rest on that.
 */
async function databaseWith(values: readonly KestrumMap[] = []) {
  const database = await new DatabaseFactoryIo(new MemoryFiles()).openDatabase('/notes.db', { version: 1 })
  await database.transaction(async transaction => {
    for (const value of values) await notes.add(transaction, value)
  })
  return database
}

const records = [
  { Usn: 3, NoteId: 'a', Tags: ['x', 'y'], place: { city: '杭州' } },
  { Usn: -1, NoteId: 'b', Tags: [{ n: 1 }, { n: 2 }], 'place.city': '苏州' },
  { Usn: -5, NoteId: null },
  { NoteId: 'a' },
]

// The numbers are keys, so 1 is the first of `records`. Key 4 has no `Usn`: it equals null there,
// but `lessThanOrEquals` does not find it. A list does not equal its entry; `@` tries all entries,
// `0` just the first. Backquotes make `place.city` one field name, where the plain path goes from
// `place` into `city`.
test.each<[Filter, number[]]>([
  [Filter.lessThanOrEquals('Usn', -1), [2, 3]],
  [Filter.equals('NoteId', 'a'), [1, 4]],
  [Filter.equals('NoteId', null), [3]],
  [Filter.equals('Usn', null), [4]],
  [Filter.equals('Tags', 'x'), []],
  [Filter.equals('Tags.@', 'y'), [1]],
  [Filter.equals('Tags.0', 'x'), [1]],
  [Filter.equals('Tags.@.n', 2), [2]],
  [Filter.equals('place.city', '杭州'), [1]],
  [Filter.equals('`place.city`', '苏州'), [2]],
  [Filter.equals('_key', 4), [4]],
  [Filter.equals('toString', 'x'), []],
])('the filter %s finds %j', async (filter, keys) => {
  expect(await notes.findKeys(await databaseWith(records), new Finder({ filter }))).toEqual(keys)
})

test('results descend by field, across types, and equal ones stand in the order of their keys', async () => {
  const values = [
    null,
    false,
    true,
    1,
    2.5,
    new Timestamp(5, 0),
    'a',
    'b',
    new Blob([1]),
    new Blob([1, 2]),
    [1],
    [1, 0],
  ]
  // The second 'b' gets key 13 and the map key 14. Key 8 still comes before 13 in the descending
  // result, because equal values fall back to ascending keys.
  const database = await databaseWith([...values, 'b', { m: 1 }].map(f => ({ f })))
  const sortOrders = [new SortOrder('f')]
  const descending = [14, 12, 11, 10, 9, 8, 13, 7, 6, 5, 4, 3, 2, 1]
  expect(await notes.findKeys(database, new Finder({ sortOrders }))).toEqual(descending)
  expect(await notes.findKeys(database, new Finder({ sortOrders, limit: 3 }))).toEqual(descending.slice(0, 3))
})

test('thousands of records come out as a plain sort gives them', async () => {
  // 7919 and 1000 share no factor, so each time from 0 to 999 occurs five times. The limit of 7
  // below takes all five records of time 999 and cuts into those of 998.
  const values = Array.from({ length: 5000 }, (_, index) => ({ time: (index * 7919) % 1000 }))
  const database = await databaseWith(values)
  const expected = values
    .map(({ time }, index) => ({ time, key: index + 1 }))
    .sort((a, b) => b.time - a.time || a.key - b.key)
    .map(({ key }) => key)
  const sortOrders = [new SortOrder('time')]
  expect(await notes.findKeys(database, new Finder({ sortOrders }))).toEqual(expected)
  expect(await notes.findKeys(database, new Finder({ sortOrders, limit: 7 }))).toEqual(expected.slice(0, 7))
})

test('a live query follows the commits that concern it', async () => {
  const database = await databaseWith([{ Usn: -1, t: 1 }])
  const drafts = new Finder({
    filter: Filter.lessThanOrEquals('Usn', -1),
    sortOrders: [new SortOrder('t')],
    limit: 1,
  })
  const results: number[][] = []
  const pause = () => new Promise(resolve => setTimeout(resolve, 5))
  // Waits once and empties the list, so that a test can assert that nothing came; `next` waits
  // until something has.
  const seen = () => pause().then(() => results.splice(0))
  const next = async () => {
    while (results.length === 0) await pause()
    return results.splice(0)
  }
  const stop = notes
    .query(drafts)
    .onSnapshots(database)
    .listen(snapshots => results.push(snapshots.map(({ key }) => key)))
  expect(await next()).toEqual([[1]])
  await notes.add(database, { Usn: -1, t: 2 })
  expect(await next()).toEqual([[2]])
  // Neither commit concerns the query: key 3 fails the filter and was not held before, and the
  // other store has no live query.
  await notes.add(database, { Usn: 7, t: 3 })
  await intMapStoreFactory.store('other').add(database, { Usn: -1 })
  expect(await seen()).toEqual([])
  // Key 1 can move up despite the limit of 1, because the query holds every match and cuts only on
  // delivery.
  await notes.record(2).put(database, { Usn: 8, t: 2 })
  expect(await next()).toEqual([[1]])
  await notes.record(1).delete(database)
  expect(await next()).toEqual([[]])
  await notes.record(5).put(database, { Usn: -1, t: 5 })
  expect(await next()).toEqual([[5]])
  // The keys stay the same, yet a result is delivered because a matching record was written.
  await notes.record(5).put(database, { Usn: -1, t: 6 })
  expect(await next()).toEqual([[5]])
  await notes.record(5).delete(database)
  expect(await next()).toEqual([[]])
  stop()
  // Key 5 still counts after its deletion, so this record gets key 6.
  await notes.add(database, { Usn: -1, t: 9 })
  expect(await seen()).toEqual([])
  expect((await notes.query(drafts).onSnapshots(database).first()).map(({ key }) => key)).toEqual([6])
})

test('whoever joins a live query gets every commit made until then', async () => {
  const database = await databaseWith([{ t: 1 }])
  const finder = new Finder({ sortOrders: [new SortOrder('t')] })
  const stream = () => notes.query(finder).onSnapshots(database)
  const seen: number[] = []
  const stop = stream().listen(({ length }) => seen.push(length))
  await stream().first()
  const committed = [notes.add(database, { t: 2 }), notes.add(database, { t: 3 })]
  await Promise.all(committed)
  const [joined, again] = await Promise.all([stream().first(), stream().first()])
  expect(joined.map(({ key }) => key)).toEqual([3, 2, 1])
  // Both joined one query with no change in between, so they get the very same list object.
  expect(again).toBe(joined)
  await notes.record(2).delete(database)
  expect(await stream().first()).toHaveLength(2)
  expect([joined.length, seen.at(-1)]).toEqual([3, 2])
  stop()
  await notes.add(database, { t: 4 })
  expect(await stream().first()).toHaveLength(3)
})

test.each([3000, 0])(
  'after any commits a live query of %i records holds what it finds anew',
  async length => {
    const database = await databaseWith(Array.from({ length }, (_, t) => ({ t: t % 500, n: t })))
    const finder = new Finder({ filter: Filter.lessThanOrEquals('t', 400), sortOrders: [new SortOrder('t')] })
    let latest: readonly number[] = []
    const stop = notes
      .query(finder)
      .onSnapshots(database)
      .listen(snapshots => {
        latest = snapshots.map(({ key }) => key)
      })
    // Only the commits of 1000 and 700 touch more than 256 records that concern the query, so they
    // sort everything again; the others edit the sorted list in place.
    for (const size of [1, 2, 1, 1000, 3, 40, 700, 2]) {
      await database.transaction(async transaction => {
        for (let change = 0; change < size; change++) {
          // 7919 and 3100 share no factor, so no key repeats within a commit. Size 2 deletes key
          // 63 and puts key 1782.
          const key = 1 + ((change * 7919 + size * 31) % 3100)
          if (change % 3 === 0) await notes.record(key).delete(transaction)
          else await notes.record(key).put(transaction, { t: (change * 13) % 500, n: -change })
        }
      })
    }
    await new Promise(resolve => setTimeout(resolve, 20))
    expect(latest).toEqual(await notes.findKeys(database, finder))
    stop()
  },
)

test('a result that its listener cannot take is an error of that listener alone', async () => {
  const database = await databaseWith([{ t: 1 }])
  const stream = () => notes.query(new Finder()).onSnapshots(database)
  // The throw happens before `first` gets its data. It rejects only because the live query passes
  // the error to this listener's `onError`.
  const failing = stream().map(() => {
    throw new Error('not for me')
  })
  await expect(failing.first()).rejects.toThrow('not for me')
  expect(await stream().first()).toHaveLength(1)
})
