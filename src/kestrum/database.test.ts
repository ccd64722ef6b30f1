import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { MemoryFiles } from '../platform/recording'
import {
  DatabaseFactoryIo,
  databaseFactoryIo,
  Finder,
  intMapStoreFactory,
  mainStoreRef,
  StoreFactory,
} from '.'

const PATH = '/documents/notes.db'
const META = '{"version":1,"kestrum":1}'
const notes = intMapStoreFactory.store('notes')
const line = (key: number, text = 'x') => `{"key":${key},"store":"notes","value":{"Text":"${text}"}}`

function filesWith(text: string | Uint8Array): MemoryFiles {
  const files = new MemoryFiles()
  files.contents.set(PATH, typeof text === 'string' ? new TextEncoder().encode(text) : text)
  return files
}
const linesOf = (files: MemoryFiles) => new TextDecoder().decode(files.contents.get(PATH)).split('\n')
const open = (files: MemoryFiles, version = 1) => new DatabaseFactoryIo(files).openDatabase(PATH, { version })
const keysOf = async (files: MemoryFiles) => notes.findKeys(await open(files), new Finder())

test('first open, put and delete write exactly these lines to a real file', async () => {
  const directory = await mkdtemp(join(tmpdir(), 'kestrum-'))
  onTestFinished(() => rm(directory, { recursive: true }))
  const path = join(directory, 'new', 'notes.db')
  const database = await databaseFactoryIo.openDatabase(path, { version: 1 })
  await notes.record(12).put(database, { Title: '占事', Usn: -1 })
  await notes.record(12).delete(database)
  await mainStoreRef.record('a').put(database, 5)
  expect((await readFile(path, 'utf8')).split('\n')).toEqual([
    META,
    '{"key":12,"store":"notes","value":{"Title":"占事","Usn":-1}}',
    '{"key":12,"deleted":true,"store":"notes"}',
    '{"key":"a","value":5}',
    '',
  ])
  expect(await databaseFactoryIo.openDatabase(`${directory}/./new//notes.db`, { version: 1 })).toBe(database)
})

const invalidUtf8 = Uint8Array.of(123, 0xff, 125, 10)
const joined = (...parts: (string | Uint8Array)[]) =>
  new Uint8Array(
    parts.flatMap(part => [...(typeof part === 'string' ? new TextEncoder().encode(part) : part)]),
  )

test.each<[string, string | Uint8Array, number[]]>([
  ['the first line is no JSON', `garbage\n${line(1)}\n${line(2)}\n`, [1, 2]],
  ['the first line is a list', `[]\n${line(1)}\n`, [1]],
  ['the first line is lost', `${line(1)}\n${line(2)}\n`, [1, 2]],
  ['the meta line is of other types', `{"version":"1"}\n${line(1)}\n`, [1]],
  ['a line is no object', `${META}\n${line(1)}\n5\nnull\n[1]\n${line(2)}\n`, [1, 2]],
  ['a line has neither key nor version', `${META}\n${line(1)}\n{"a":1}\n${line(2)}\n`, [1, 2]],
  ['a record has no value', `${META}\n{"key":1,"store":"notes"}\n${line(2)}\n`, [2]],
  ['a line is not valid UTF-8', joined(`${META}\n${line(1)}\n`, invalidUtf8, line(2)), [1, 2]],
  ['the last line is cut', `${META}\n${line(1)}\n${line(2).slice(0, 30)}`, [1]],
  ['a line feed is garbled', `${META}?${line(1)}?${line(2)}\n`, [1, 2]],
  ['a line feed is missing', `${META}${line(1)}${line(2)}\n`, [1, 2]],
  ['a record was appended to a cut one', `${META}\n${line(1).slice(0, 30)}${line(2)}\n`, [2]],
  ['a damaged record holds what looks like one', `${META}\n{"key":1,"value":{"key":2,"value":3}!}\n`, []],
  ['nothing can be read', 'garbage', []],
])('when %s, the rest is kept and the file is written afresh', async (_, text, keys) => {
  const files = filesWith(text)
  files.contents.set('/documents/~notes.db', new TextEncoder().encode(line(9)))
  expect(await keysOf(files)).toEqual(keys)
  expect(linesOf(files)).toEqual([META, ...keys.map(key => line(key)), ''])
  expect([...files.contents.keys()]).toEqual([PATH])
})

test.each<[string, string, string[]]>([
  ['version 1', `${META}\n${line(1)}\n`, []],
  ['carriage returns', `${META}\r\n${line(1)}\r\n`, []],
  ['no last line feed', `${META}\n${line(1)}`, ['']],
  ['another version', `{"version":2,"kestrum":1}\n${line(1)}\n`, [META, '']],
])('a sound file is opened without rewriting it: %s', async (_, text, added) => {
  const files = filesWith(text)
  const database = await open(files)
  await notes.record(2).put(database, { Text: 'x' })
  const before = text.replace(/\n$/, '')
  const expected = [before, ...added.filter(entry => entry !== ''), line(2), ''].join('\n')
  expect(linesOf(files).join('\n')).toBe(expected)
})

test('the file of an interrupted compaction takes the place of a missing one', async () => {
  const files = new MemoryFiles()
  files.contents.set('/documents/~notes.db', new TextEncoder().encode(`${META}\n${line(7)}\n`))
  expect(await keysOf(files)).toEqual([7])
  expect([...files.contents.keys()]).toEqual([PATH])
})

test.each([
  [5, 0],
  [6, 1],
])('%i obsolete lines among 20 lead to %i compactions at the next open', async (obsolete, compactions) => {
  const records = Array.from({ length: 19 - obsolete }, (_, index) => line(index + 1))
  const repeats = Array.from({ length: obsolete }, (_, index) => line(index + 1, 'again'))
  const files = filesWith([META, ...records, ...repeats, ''].join('\n'))
  const database = await open(files)
  expect(database.exportStat.compactCount).toBe(compactions)
  expect(linesOf(files).length).toBe(compactions ? 21 - obsolete : 21)
  expect(await notes.record(1).get(database)).toEqual({ Text: 'again' })
})

test('the version change writes with its meta line, or fails the open and writes nothing', async () => {
  const files = filesWith('')
  const factory = new DatabaseFactoryIo(files)
  const failing = factory.openDatabase(PATH, {
    version: 3,
    onVersionChanged: async database => {
      await notes.add(database, { Text: 'lost' })
      throw new Error('cannot migrate')
    },
  })
  await expect(failing).rejects.toThrow('cannot migrate')
  expect(linesOf(files)).toEqual([''])

  const versions: number[] = []
  const database = await factory.openDatabase(PATH, {
    version: 3,
    onVersionChanged: async (opening, before, after) => {
      versions.push(before, after)
      await notes.add(opening, { Text: 'x' })
    },
  })
  expect(versions).toEqual([0, 3])
  expect(database.version).toBe(3)
  expect(linesOf(files)).toEqual(['{"version":3,"kestrum":1}', line(1), ''])
})

test('a transaction takes effect as a whole: one line for each key, or nothing at all', async () => {
  const files = new MemoryFiles()
  const database = await open(files)
  await notes.add(database, { Text: 'x' })
  let late: Promise<unknown> = Promise.resolve()
  await database.transaction(async transaction => {
    await notes.record(1).put(transaction, { Text: 'first' })
    await notes.record(2).put(transaction, { Text: 'x' })
    await notes.record(1).put(transaction, { Text: 'last' })
    expect(await notes.record(1).get(transaction)).toEqual({ Text: 'last' })
    expect(await notes.record(1).get(database)).toEqual({ Text: 'x' })
    expect(await notes.findKeys(transaction, new Finder())).toEqual([1, 2])
    late = new Promise(resolve => setTimeout(resolve)).then(() => notes.add(transaction, { Text: 'late' }))
    // It may fail before the transaction has been written.
    late.catch(() => undefined)
  })
  await expect(late).rejects.toThrow('The transaction is no longer active')
  const failing = database.transaction(async transaction => {
    await notes.delete(transaction)
    throw new Error('changed my mind')
  })
  await expect(failing).rejects.toThrow('changed my mind')
  expect(linesOf(files)).toEqual([META, line(1), line(1, 'last'), line(2), ''])
  expect(await notes.delete(database)).toBe(2)
  expect(await keysOf(files)).toEqual([])
})

test('commits that arrive together are written in their order', async () => {
  const files = new MemoryFiles()
  const database = await open(files)
  await Promise.all(Array.from({ length: 50 }, (_, index) => notes.add(database, { Text: `${index}` })))
  expect(linesOf(files)).toEqual([
    META,
    ...Array.from({ length: 50 }, (_, index) => line(index + 1, `${index}`)),
    '',
  ])
})

test('new keys follow the greatest key, and text keys follow the time', async () => {
  const files = new MemoryFiles()
  const database = await open(files)
  expect(await notes.add(database, {})).toBe(1)
  await notes.record(10).put(database, {})
  expect(await notes.record(10).delete(database)).toBe(10)
  expect(await notes.record(10).delete(database)).toBeUndefined()
  expect(await notes.add(database, {})).toBe(11)
  await notes.record(5).put(database, {})
  expect(await notes.findKeys(database, new Finder({ limit: 2 }))).toEqual([1, 5])
  expect(await notes.add(await open(files), {})).toBe(12)

  const texts = new StoreFactory<string, { n: number }>({ key: 'text', value: 'map' }).store('texts')
  const keys = []
  for (let n = 0; n < 20; n++) keys.push(await texts.add(database, { n }))
  expect(keys.every(key => /^[-\w]{20}$/.test(key))).toBe(true)
  expect(keys).toEqual([...new Set(keys)].sort())
})
