/** Lists that grow, over answers that come late, twice or not at all. */
import { beforeEach, expect, test } from 'vitest'
import type { OffsetPageData, PagedData } from '../../servers'
import { type ListPage, PageList, type PageRequest } from './page-list'

interface Question {
  readonly request: PageRequest
  readonly answer: (page: ListPage<string>) => Promise<void>
  readonly fail: (error: Error) => Promise<void>
}
let asked: Question[]
beforeEach(() => {
  asked = []
})

/** A list whose questions wait until the test answers them. */
function listOf(options: { limit?: number } = {}): PageList<string> {
  const load = (request: PageRequest) =>
    new Promise<ListPage<string>>((resolve, reject) => {
      const settled = () => new Promise<void>(done => setTimeout(done))
      asked.push({
        request,
        answer: page => {
          resolve(page)
          return settled()
        },
        fail: error => {
          reject(error)
          return settled()
        },
      })
    })
  return new PageList(load, { ...options, idOf: entry => entry[0] })
}

const numbered = (page: number, lastPage: number | undefined, ...data: string[]): PagedData<string> => ({
  page,
  perPage: 2,
  total: undefined,
  lastPage,
  data,
})
const continued = (lastId: number, ...data: string[]): OffsetPageData<string> => ({ lastId, data })

test.each([
  { name: 'numbered, to the last page', pages: [numbered(1, 2, 'a', 'b'), numbered(2, 2, 'b again', 'c')] },
  {
    name: 'numbered, to an empty page',
    pages: [numbered(1, undefined, 'a', 'b', 'c'), numbered(2, undefined)],
  },
  {
    name: 'after an id, to an empty page',
    pages: [continued(7, 'a', 'b'), continued(4, 'b', 'c'), continued(4)],
  },
  { name: 'after an id that stands still', pages: [continued(7, 'a', 'b'), continued(7, 'c')] },
  { name: 'after an id that begins anew', pages: [continued(7, 'a', 'b'), continued(0, 'c')] },
])('each entry stands once, and the list ends: pages $name', async ({ pages }) => {
  const list = listOf()
  for (const page of pages) {
    void list.more()
    void list.more()
    await asked.at(-1)!.answer(page)
  }
  void list.more()
  expect(list.state).toEqual({
    entries: ['a', 'b', 'c'],
    isLoading: false,
    hasMore: false,
    failure: undefined,
  })
  expect(asked.map(({ request }) => request.page)).toEqual(pages.map((_page, index) => index + 1))
  const ids = pages.map(page => ('lastId' in page ? page.lastId : 0))
  expect(asked.map(({ request }) => request.startId)).toEqual([0, ...ids.slice(0, -1)])
})

test('a failed page leaves what is there and can be asked for again', async () => {
  const list = listOf()
  void list.more()
  await asked[0].answer(continued(7, 'a'))
  void list.more()
  const failure = new Error('no connection')
  await asked[1].fail(failure)
  expect(list.state).toMatchObject({ entries: ['a'], failure, isLoading: false, hasMore: true })
  void list.retry()
  await asked[2].answer(continued(5, 'b'))
  expect(list.state).toMatchObject({ entries: ['a', 'b'], failure: undefined })
  expect(asked[2].request).toEqual(asked[1].request)
})

test('pulled down it starts anew past the cache, and nothing that was asked before comes in', async () => {
  const list = listOf({ limit: 3 })
  void list.more()
  await asked[0].answer(continued(7, 'a', 'b'))
  void list.more()
  void list.refresh()
  await asked[1].answer(continued(5, 'late'))
  expect(list.state).toMatchObject({ entries: ['a', 'b'], isLoading: true })
  await asked[2].answer(continued(9, 'n', 'a'))
  expect(list.state.entries).toEqual(['n', 'a'])
  void list.more()
  await asked[3].answer(continued(7, 'b', 'c'))
  expect(asked.slice(2).map(({ request }) => request)).toEqual([
    { page: 1, startId: 0, forceRefresh: true },
    { page: 2, startId: 9, forceRefresh: true },
  ])
  expect(list.state).toMatchObject({ entries: ['n', 'a', 'b', 'c'], hasMore: false })
})

test('when an entry has been deleted, the next page skips none', async () => {
  const list = listOf()
  void list.more()
  await asked[0].answer(numbered(1, 3, 'a', 'b'))
  void list.more()
  await asked[1].answer(numbered(2, 3, 'c', 'd'))
  // It was asked for before the others moved up.
  void list.more()
  list.remove('b')
  await asked[2].answer(numbered(3, 3, 'f'))
  expect(list.state).toMatchObject({ entries: ['a', 'c', 'd'], isLoading: false })
  void list.more()
  await asked[3].answer(numbered(2, 3, 'd', 'e'))
  void list.more()
  await asked[4].answer(numbered(3, 3, 'f'))
  expect(list.state).toMatchObject({ entries: ['a', 'c', 'd', 'e', 'f'], hasMore: false })
})
