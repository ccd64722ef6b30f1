/** The document database at the size of a long practice: 50,000 notes of about 1 KB. */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  DatabaseFactoryIo,
  Filter,
  Finder,
  intMapStoreFactory,
  type KestrumDatabase,
  type KestrumMap,
  SortOrder,
} from '../src/kestrum'

const COUNT = 50_000
const notes = intMapStoreFactory.store('notes')
const newestFirst = [new SortOrder('CreatedTime')]

export async function run(report: (name: string, value: string) => void): Promise<void> {
  const directory = await mkdtemp(join(tmpdir(), 'kestrum-bench-'))
  const path = join(directory, 'notes.db')
  const open = () => new DatabaseFactoryIo().openDatabase(path, { version: 1 })
  try {
    const lines = Array.from({ length: COUNT }, (_, index) =>
      JSON.stringify({ key: index + 1, store: 'notes', value: note(index) }),
    )
    const text = `{"version":1,"kestrum":1}\n${lines.join('\n')}\n`
    await writeFile(path, text)
    report('size of the file', `${(Buffer.byteLength(text) / 1e6).toFixed(1)} MB`)

    const parsing = await best(async () => {
      const rows = (await readFile(path, 'utf8')).split('\n').map(line => line && JSON.parse(line))
      if (rows.length !== COUNT + 2) throw new Error('The file is not as it was written.')
    })
    const opening = await best(open)
    report('reading, splitting and JSON.parse of its lines alone', milliseconds(parsing))
    report('opening the database', `${milliseconds(opening)}, ${(opening / parsing).toFixed(2)} times that`)

    const database = await open()
    const drafts = new Finder({
      filter: Filter.lessThanOrEquals('Usn', -1),
      sortOrders: newestFirst,
      limit: 20,
    })
    report(
      'filtered and sorted query, limit 20',
      milliseconds(await best(() => notes.findKeys(database, drafts))),
    )
    const all = new Finder({ sortOrders: newestFirst, limit: 20 })
    report(
      'sorted query of all notes, limit 20',
      milliseconds(await best(() => notes.findKeys(database, all))),
    )

    const small = await new DatabaseFactoryIo().openDatabase(join(directory, 'small.db'), { version: 1 })
    await addNotes(small, 100)
    for (const limit of [1, undefined]) {
      for (const [size, watched] of [
        [100, small],
        [COUNT, database],
      ] as const) {
        const delay = await delayOfLiveQuery(watched, limit)
        const name = `from a commit to the live query's snapshot, ${limit ?? 'all'} of ${size} notes`
        report(name, `${(delay * 1000).toFixed(0)} µs`)
      }
    }

    const single = 500
    const oneByOne = await time(async () => {
      for (let index = 0; index < single; index++) await notes.add(database, note(index))
    })
    report('writes one by one, each flushed to the medium', perSecond(single, oneByOne))
    const many = 10_000
    report('writes in one transaction', perSecond(many, await time(() => addNotes(database, many))))
  } finally {
    await rm(directory, { recursive: true })
  }
}

function addNotes(database: KestrumDatabase, count: number): Promise<void> {
  return database.transaction(async transaction => {
    for (let index = 0; index < count; index++) await notes.add(transaction, note(index))
  })
}

/** The median over many commits that each rewrite one note. */
async function delayOfLiveQuery(database: KestrumDatabase, limit: number | undefined): Promise<number> {
  let arrive: (time: number) => void
  const nextResult = () =>
    new Promise<number>(resolve => {
      arrive = resolve
    })
  const first = nextResult()
  const query = notes.query(new Finder({ sortOrders: newestFirst, limit }))
  const stop = query.onSnapshots(database).listen(() => arrive(performance.now()))
  await first
  const delays: number[] = []
  for (let round = 0; round < 200; round++) {
    const arrived = nextResult()
    let committed = 0
    await database.transaction(async transaction => {
      await notes.record(1 + (round % 100)).put(transaction, note(round * 7))
      committed = performance.now()
    })
    delays.push((await arrived) - committed)
  }
  stop()
  return delays.sort((a, b) => a - b)[100]!
}

function note(index: number): KestrumMap {
  const time = new Date(Date.UTC(2015, 0, 1) + ((index * 7919) % COUNT) * 3_600_000).toISOString()
  return {
    NoteId: index.toString(16).padStart(24, '5'),
    NotebookId: '5f0c3b2a9d1e8c0007a1b2c3',
    Usn: index % 40 === 0 ? -1 : index,
    Title: `${index}号命主问今年工作能否调动`,
    PaipanType: (index % 5) * 10,
    Year: 2024,
    Month: 1 + (index % 12),
    Day: 1 + (index % 28),
    Hour: index % 24,
    Minute: index % 60,
    Tags: ['工作', '财运'],
    Question: '公司年底重组，想知道是留在原来的部门，还是主动申请去新的分公司。'.repeat(2),
    Content: '用神得月令生扶，官星透出而不受克，主事可成，应在秋季申酉之月。'.repeat(4),
    Contact: { Name: '张三', Sex: 1, Birthday: '1988-03-12T08:30:00.000Z', City: '杭州市' },
    CreatedTime: time,
    UpdatedTime: time,
  }
}

async function time(action: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await action()
  return performance.now() - start
}

async function best(action: () => Promise<unknown>): Promise<number> {
  const times = []
  for (let round = 0; round < 5; round++) times.push(await time(action))
  return Math.min(...times)
}

const milliseconds = (value: number) => `${value.toFixed(1)} ms`
const perSecond = (count: number, duration: number) => `${Math.round((count / duration) * 1000)} a second`
