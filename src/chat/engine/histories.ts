/** All conversations, page by page, for the list that shows and searches them. */
import type { ChatHistory } from '../../local'
import { APIServer } from '../../servers'
import type { LoadPage } from '../../ui'
import { chatStore } from './chat-store'

const PER_PAGE = 30

/** With a keyword, only those in which a message contains it. Use it with `usePages`. */
export function ChatHistoryDatasource(keyword = ''): LoadPage<ChatHistory> {
  return async ({ page }) => {
    const range = { count: PER_PAGE, offset: (page - 1) * PER_PAGE, keyword }
    const data = await chatStore().recentChatHistories(APIServer.storedUserId(), range)
    return data.length < PER_PAGE ? { data, lastPage: page } : { data }
  }
}
