/** What survives when the writer is killed, the medium fails or the file is damaged. */
import { expect, test } from 'vitest'
import type { FileStore } from '../platform'
import { type Fault, faultyFiles } from '../platform/node'
import { MemoryFiles, MOVES, WebViewFiles } from '../platform/recording'
import { DatabaseFactoryIo, Finder, intMapStoreFactory, type KestrumDatabase } from '.'

const PATH = '/documents/notes.db'
const notes = intMapStoreFactory.store('notes')

const open = (files: FileStore) => new DatabaseFactoryIo(files).openDatabase(PATH, { version: 1 })
const textOf = (files: MemoryFiles) => new TextDecoder().decode(files.contents.get(PATH))

async function contentOf(database: KestrumDatabase): Promise<Map<number, unknown>> {
  const records = await notes.findImmutableRecords(database, new Finder())
  return new Map(records.map(record => [record.key, record.getValue('Text')]))
}

/** The same numbers at every run, so that a failure can be looked into. */
function randomNumbers(seed: number): (limit: number) => number {
  let state = seed
  return limit => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return Math.floor((state / 2 ** 32) * limit)
  }
}

test.each(MOVES)(
  'a writer killed at any point loses nothing it reported, where files move %s',
  async moves => {
    const random = randomNumbers(1)
    const files = new WebViewFiles(moves)
    const remains: { files: WebViewFiles; reported: number }[] = []
    const states: Map<number, unknown>[] = [new Map()]
    let reported = 0
    files.onChange = left => remains.push({ files: left, reported })
    const database = await open(await files.start())
    for (let step = 0; step < 300; step++) {
      const key = 1 + random(40)
      const next = new Map(states.at(-1))
      if (random(5) === 0) {
        await notes.record(key).delete(database)
        next.delete(key)
      } else {
        const Text = `第${step}次 ${'占'.repeat(random(30))}`
        await notes.record(key).put(database, { Text })
        next.set(key, Text)
      }
      reported = states.push(next) - 1
    }
    expect(database.exportStat.compactCount).toBeGreaterThan(5)

    for (const { files: remaining, reported } of remains) {
      const left = await remaining.start()
      const recovered = await open(left)
      const content = await contentOf(recovered)
      // The write that was under way may have arrived or not.
      expect([states[reported], states[reported + 1]]).toContainEqual(content)
      await notes.record(99).put(recovered, { Text: 'after' })
      expect(await contentOf(await open(left))).toEqual(content.set(99, 'after'))
    }
  },
)

test('a garbled byte costs one record at most, and the file can be written again', async () => {
  const random = randomNumbers(2)
  const files = new MemoryFiles()
  const database = await open(files)
  for (let key = 1; key <= 20; key++) await notes.record(key).put(database, { Text: `第${key}课` })
  const whole = await contentOf(database)
  const bytes = files.contents.get(PATH)!

  for (let round = 0; round < 400; round++) {
    const damaged = new MemoryFiles()
    const garbled = bytes.slice()
    // Not a digit: one key turned into another cannot be noticed by anyone.
    garbled[random(bytes.length)] = [0, 10, 13, 34, 120, 125, 0x80, 0xff][random(8)]!
    damaged.contents.set(PATH, garbled)
    const recovered = await open(damaged)
    const content = await contentOf(recovered)
    const kept = [...whole].filter(([key, text]) => content.get(key) === text)
    expect(kept.length).toBeGreaterThanOrEqual(19)
    await notes.record(21).put(recovered, { Text: 'after' })
    const again = await open(damaged)
    expect(await contentOf(again)).toEqual(content.set(21, 'after'))
  }
})

test.each<Fault>(['fail', { tear: 15 }])(
  'a write that goes wrong (%o) is reported and made good by the next',
  async fault => {
    const files = new MemoryFiles()
    let broken = false
    const database = await open(faultyFiles(files, () => (broken ? fault : undefined)))
    await notes.record(1).put(database, { Text: 'one' })
    broken = true
    await expect(notes.record(2).put(database, { Text: 'two' })).rejects.toThrow('failed')
    await expect(notes.record(3).put(database, { Text: 'three' })).rejects.toThrow('failed')
    expect((await contentOf(database)).size).toBe(3)
    broken = false
    await notes.record(1).delete(database)
    expect(textOf(files).split('\n').length).toBe(4)
    expect(await contentOf(await open(files))).toEqual(
      new Map([
        [2, 'two'],
        [3, 'three'],
      ]),
    )
  },
)

test('a full disk takes no more, but everything can be read and deleted for good, even from a damaged file', async () => {
  const files = new MemoryFiles()
  let isFull = false
  const disk = () =>
    faultyFiles(files, ({ operation }) =>
      isFull && (operation === 'write' || operation === 'append') ? 'fail' : undefined,
    )
  const database = await open(disk())
  for (const key of [1, 2, 3]) await notes.record(key).put(database, { Text: `第${key}课` })
  const bytes = files.contents.get(PATH)!
  isFull = true
  expect((await contentOf(await open(disk()))).size).toBe(3)
  // The first line, which tells the version.
  bytes[3] = 0
  const damaged = await open(disk())
  expect((await contentOf(damaged)).size).toBe(3)
  await damaged.clear()
  expect(textOf(files)).toBe('{"version":1,"kestrum":1}\n')
  isFull = false
  await notes.record(4).put(damaged, { Text: 'after' })
  expect(await contentOf(await open(files))).toEqual(new Map([[4, 'after']]))
})

test('a file that is deleted under an open database comes back whole with the next write', async () => {
  const files = new MemoryFiles()
  const database = await open(files)
  await notes.record(1).put(database, { Text: 'one' })
  files.contents.clear()
  await notes.record(2).put(database, { Text: 'two' })
  expect((await contentOf(await open(files))).size).toBe(2)
  // An append that was under way has made a new one.
  files.contents.set(PATH, new Uint8Array())
  await database.mend()
  expect((await contentOf(await open(files))).size).toBe(2)
  files.contents.clear()
  await database.clear()
  expect((await contentOf(await open(files))).size).toBe(0)
})

test('what is written right after everything was deleted stays, however busy the file is', async () => {
  const files = new MemoryFiles()
  const slow = faultyFiles(files, () => undefined)
  const append = slow.append
  slow.append = async (path, bytes) => {
    await new Promise(resolve => setTimeout(resolve, 5))
    return append(path, bytes)
  }
  const database = await open(slow)
  const write = (key: number) => notes.record(key).put(database, { Text: `note ${key}` })
  const earlier = [write(1), write(2), write(3)]
  const cleared = database.clear()
  await Promise.all([...earlier, cleared, write(4)])
  expect(await contentOf(await open(files))).toEqual(new Map([[4, 'note 4']]))
})

test.each(['write', 'append', 'move'])(
  'a compaction whose %s fails leaves the file as it was',
  async operation => {
    const files = new MemoryFiles()
    let compacting = false
    let failures = 0
    const database = await open(
      faultyFiles(files, call => {
        compacting ||= call.path.endsWith('~notes.db')
        if (!compacting || call.operation !== operation || failures === 1) return undefined
        failures++
        return 'fail'
      }),
    )
    for (let time = 1; time <= 7; time++) await notes.record(1).put(database, { Text: `time ${time}` })
    expect(compacting).toBe(true)
    expect(database.exportStat).toEqual({ lineCount: 8, obsoleteLineCount: 6, compactCount: 0 })
    expect(textOf(files).split('\n').length).toBe(9)
    expect([...files.contents.keys()]).toEqual([PATH])
    for (let time = 8; time <= 106; time++) await notes.record(1).put(database, { Text: `time ${time}` })
    expect(database.exportStat.compactCount).toBe(0)
    await notes.record(1).put(database, { Text: 'time 107' })
    expect(textOf(files).split('\n').length).toBe(3)
  },
)
