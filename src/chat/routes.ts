/** The screens of the chat. */
import { coming, type Screens } from '../ui'

export const CHAT_SCREENS = {
  '/chat-chat': coming('聊一聊'),
  '/chat-chat/history': coming('历史记录'),
  '/chat-anywhere': {
    title: '聊天',
    load: async () => (await import('./pages/plain-chat-page')).PlainChatPage,
  },
  '/characters': coming('角色'),
  '/create-room': coming('创建角色'),
  '/room/:room_id/chat': coming('聊天'),
  '/room/:room_id/setting': coming('角色设置'),
  '/group-chat-create': coming('创建群聊'),
  '/group-chat/:group_id/chat': coming('群聊'),
  '/group-chat/:group_id/edit': coming('群聊设置'),
} satisfies Partial<Screens>
