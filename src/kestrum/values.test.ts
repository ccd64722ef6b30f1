import { expect, test } from 'vitest'
import { MemoryFiles } from '../platform/recording'
import { Blob, DatabaseFactoryIo, mainStoreRef, Timestamp } from '.'

const record = mainStoreRef.record('key')
const open = (files: MemoryFiles) => new DatabaseFactoryIo(files).openDatabase('/a.db', { version: 1 })

test.each<[unknown, string]>([
  [{ a: [1.5, 'x', null, { b: true }] }, '{"a":[1.5,"x",null,{"b":true}]}'],
  [{ at: new Timestamp(0, 0) }, '{"at":{"@Timestamp":"1970-01-01T00:00:00.000Z"}}'],
  [
    [new Timestamp(-1, 1), new Blob([1, 2])],
    '[{"@Timestamp":"1969-12-31T23:59:59.000000001Z"},{"@Blob":"AQI="}]',
  ],
  [{ '@x': 1 }, '{"@":{"@x":1}}'],
  [{ '@': 5 }, '{"@":{"@":5}}'],
  [{ '@Timestamp': 'today' }, '{"@":{"@Timestamp":"today"}}'],
  [{ '@x': 1, '@y': 2 }, '{"@x":1,"@y":2}'],
  [JSON.parse('{"__proto__":{"admin":true},"a":1}'), '{"__proto__":{"admin":true},"a":1}'],
])('%o is written as %s and read back', async (value, json) => {
  const files = new MemoryFiles()
  await record.put(await open(files), value)
  const [, line] = new TextDecoder().decode(files.contents.get('/a.db')).split('\n')
  expect(line).toBe(`{"key":"key","value":${json}}`)
  const stored = await record.get(await open(files))
  expect(stored).toEqual(value)
  expect(JSON.stringify(stored)).toBe(JSON.stringify(value))
})

test.each(['{"@Timestamp":"today"}', '{"@Other":1}', '{"@Blob":"?"}'])(
  'a custom type that cannot be read stays the map that it is: %s',
  async json => {
    const files = new MemoryFiles()
    await files.write(
      '/a.db',
      new TextEncoder().encode(`{"version":1,"kestrum":1}\n{"key":"key","value":${json}}\n`),
    )
    expect(await record.get(await open(files))).toEqual(JSON.parse(json))
  },
)

test('a stored value is the database’s own, and what it hands out is read-only', async () => {
  const database = await open(new MemoryFiles())
  const mine = { list: [{ n: 1 }] }
  const stored = (await record.put(database, mine)) as typeof mine
  mine.list[0]!.n = 2
  expect(stored).toEqual({ list: [{ n: 1 }] })
  expect(() => stored.list.push({ n: 3 })).toThrow('read only')
  expect(() => Object.assign(stored.list[0]!, { n: 4 })).toThrow('read only')
  expect(() => Reflect.deleteProperty(stored, 'list')).toThrow('read only')
  expect(await record.put(database, stored)).toEqual({ list: [{ n: 1 }] })
})

test.each<[unknown, string]>([
  [{ a: new Set() }, 'type Set not supported'],
  [{ a: Number.NaN }, 'number NaN not supported'],
  [{ '@x': [new Timestamp(0, 0)] }, 'type Timestamp not supported'],
  [null, 'not supported'],
])('%o is refused before anything changes', async (value, message) => {
  const database = await open(new MemoryFiles())
  await expect(record.put(database, value)).rejects.toThrow(message)
  expect(await record.get(database)).toBeUndefined()
})

test.each<[string, number, number]>([
  ['2020-01-01T00:00:00.5Z', 1577836800, 500_000_000],
  ['2020-01-01T00:00:00.123456789012Z', 1577836800, 123_456_789],
  ['2020-01-01T00:00:00,1234567Z', 1577836800, 123_456_000],
  ['1969-12-31T23:59:59.5Z', -1, 500_000_000],
  ['20200101 0800+08', 1577836800, 0],
  ['0050-06-01T00:00:00Z', -60576249600, 0],
])('%s is read to the nanosecond', (text, seconds, nanoseconds) => {
  expect(Timestamp.parse(text)).toEqual(new Timestamp(seconds, nanoseconds))
})

test('a timestamp without a zone is local time, and one out of range is refused', () => {
  expect(Timestamp.parse('2020-01-01')).toEqual(Timestamp.fromDateTime(new Date(2020, 0, 1)))
  expect(() => Timestamp.parse('0000-01-01T00:00:00Z')).toThrow('invalid seconds part ')
  expect(() => new Timestamp(253402300800, 0)).toThrow('invalid seconds part ')
  expect(() => new Timestamp(0, 1_000_000_000)).toThrow('invalid nanoseconds part ')
  expect(() => Timestamp.parse('today')).toThrow('timestamp today')
})
