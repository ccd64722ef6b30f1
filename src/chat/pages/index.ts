/** The screens of conversations with one model, and of those that are past. */
export { CharacterChatPage } from './character-chat-page'
export { HomeChatPage } from './free-chat-page'
export { HomeChatHistoryPage } from './history-page'
export { HomePage } from './home-page'
