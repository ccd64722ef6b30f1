/** The store of the conversations, as start-up has opened it. */
import { provided } from '../../base'
import { ChatMessageRepository } from '../../local'

export const chatStore = (): ChatMessageRepository => provided(ChatMessageRepository)
