/** The screens of the chat. */
import type { Screens } from '../ui'

export const CHAT_SCREENS = {
  '/chat-chat': { title: '聊一聊', load: async () => (await import('./pages')).HomePage },
  '/chat-chat/history': {
    title: '最近的对话',
    load: async () => (await import('./pages')).HomeChatHistoryPage,
  },
  '/chat-anywhere': {
    title: '聊一聊',
    load: async () => (await import('./pages')).HomeChatPage,
  },
  '/characters': { title: '自定义角色', load: async () => (await import('./characters')).CharactersPage },
  '/create-room': { title: '创建角色', load: async () => (await import('./characters')).CharacterCreatePage },
  '/room/:room_id/chat': { title: '', load: async () => (await import('./pages')).CharacterChatPage },
  '/room/:room_id/setting': {
    title: '配置',
    load: async () => (await import('./characters')).CharacterEditPage,
  },
  '/group-chat-create': { title: '创建群聊', load: async () => (await import('./groups')).GroupCreatePage },
  '/group-chat/:group_id/chat': { title: '', load: async () => (await import('./groups')).GroupChatPage },
  '/group-chat/:group_id/edit': { title: '设置', load: async () => (await import('./groups')).GroupEditPage },
} satisfies Partial<Screens>
