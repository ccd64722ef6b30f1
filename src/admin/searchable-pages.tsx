/** A list of the server that is searched and turned page by page: users, payments, messages. */
import { type ReactNode, useRef, useState } from 'react'
import type { AiApi, PagedData } from '../servers'
import { EmptyView, Pagination, RefreshedView, useLoaded } from '../ui'
import { SearchField } from './search-field'

type Request = Parameters<typeof AiApi.adminUsers>[0]

export function SearchablePages<T>(props: {
  readonly load: (request: Request) => Promise<PagedData<T>>
  readonly children: (entry: T) => ReactNode
}) {
  const asked = useRef<Request>({ page: 1, perPage: 20, keyword: '' })
  const [typed, setTyped] = useState('')
  const loaded = useLoaded(() => existingPage(props.load, asked.current))
  const top = useRef<HTMLDivElement>(null)
  /** What stands in the search field counts, however the load was started; another word starts from its first page. */
  const ask = (page: number) => {
    asked.current = { ...asked.current, keyword: typed, page: typed === asked.current.keyword ? page : 1 }
    return loaded.reload()
  }
  const turnTo = async (page: number) => {
    await ask(page)
    // The very top: from anywhere below it, a pull would only scroll.
    top.current?.closest('main')?.scrollTo({ top: 0 })
  }
  return (
    <>
      <div ref={top}>
        <SearchField value={typed} onChanged={setTyped} onSubmitted={() => void ask(1)} />
      </div>
      <RefreshedView loaded={{ ...loaded, reload: () => ask(asked.current.page) }}>
        {({ data, page, lastPage }) => (
          <>
            {data.length === 0 ? <EmptyView>暂无数据</EmptyView> : data.map(props.children)}
            {lastPage !== undefined && lastPage > 1 && (
              <Pagination
                numberOfPages={lastPage}
                currentPage={page}
                onPageChanged={next => void turnTo(next)}
              />
            )}
          </>
        )}
      </RefreshedView>
    </>
  )
}

/** The page that was asked for, or the last one when the list has become shorter. */
async function existingPage<T>(
  load: (request: Request) => Promise<PagedData<T>>,
  request: Request,
): Promise<PagedData<T>> {
  const answer = await load(request)
  const { lastPage = 1, data } = answer
  return data.length === 0 && request.page > Math.max(1, lastPage)
    ? load({ ...request, page: Math.max(1, lastPage) })
    : answer
}
