import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { DatabaseFactoryIo, databaseFactoryIo, Filter, Finder, intMapStoreFactory, SortOrder } from '.'

const notes = intMapStoreFactory.store('notes')
let directory: string
let path: string

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'kestrum-'))
  path = join(directory, 'notes.db')
})
afterEach(() => rm(directory, { recursive: true }))

const reopen = () => new DatabaseFactoryIo().openDatabase(path, { version: 1 })
const lines = async () => (await readFile(path, 'utf8')).split('\n')

test('first open, put and delete write exactly these lines', async () => {
  const database = await databaseFactoryIo.openDatabase(path, { version: 1 })
  await notes.record(12).put(database, { Title: '占事', Usn: -1 })
  await notes.record(12).delete(database)
  expect(await lines()).toEqual([
    '{"version":1,"kestrum":1}',
    '{"key":12,"store":"notes","value":{"Title":"占事","Usn":-1}}',
    '{"key":12,"deleted":true,"store":"notes"}',
    '',
  ])
  expect(await databaseFactoryIo.openDatabase(join(directory, '.', 'notes.db'), { version: 1 })).toBe(
    database,
  )
})

test('queries sort descending, filter and limit', async () => {
  const database = await reopen()
  for (const Usn of [5, 9, -1, 7]) await notes.add(database, { Usn })
  await notes.add(database, { Title: 'no Usn' })
  const sortOrders = [new SortOrder('Usn')]
  expect(await notes.findKeys(database, new Finder({ sortOrders }))).toEqual([2, 4, 1, 3, 5])
  expect(await notes.findKeys(database, new Finder({ sortOrders, limit: 1 }))).toEqual([2])
  const drafts = Filter.lessThanOrEquals('Usn', -1)
  expect(await notes.findKeys(database, new Finder({ filter: drafts, sortOrders }))).toEqual([3])
})
