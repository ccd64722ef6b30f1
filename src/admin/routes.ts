/** The screens of the administrators' console. */
import type { Screens } from '../ui'

export const ADMIN_SCREENS = {
  '/admin/dashboard': {
    title: '管理后台',
    load: async () => (await import('./dashboard-page')).AdminDashboardPage,
  },
  '/admin/models': {
    title: 'Large Language Model',
    load: async () => (await import('./models')).AdminModelsPage,
  },
  '/admin/models/create': {
    title: 'New Model',
    load: async () => (await import('./models')).AdminModelCreatePage,
  },
  '/admin/models/edit/:id': {
    title: 'Edit Model',
    load: async () => (await import('./models')).AdminModelEditPage,
  },
  '/admin/channels': { title: 'Channel', load: async () => (await import('./channels')).ChannelsPage },
  '/admin/channels/create': {
    title: 'New Channel',
    load: async () => (await import('./channels')).ChannelAddPage,
  },
  '/admin/channels/edit/:id': {
    title: 'Edit Channel',
    load: async () => (await import('./channels')).ChannelEditPage,
  },
  '/admin/users': { title: '用户管理', load: async () => (await import('./users')).AdminUsersPage },
  '/admin/users/:id': { title: '用户信息', load: async () => (await import('./users')).AdminUserPage },
  '/admin/users/:id/rooms': {
    title: 'Characters',
    load: async () => (await import('./rooms')).AdminRoomsPage,
  },
  '/admin/users/:id/rooms/:room_id/messages': {
    title: 'Character',
    load: async () => (await import('./rooms')).AdminRoomMessagesPage,
  },
  '/admin/payment/histories': {
    title: '订单记录',
    load: async () => (await import('./orders')).PaymentHistoriesPage,
  },
  '/admin/order-statistics': {
    title: '订单统计',
    load: async () => (await import('./orders')).OrderStatisticsPage,
  },
  '/admin/recently-messages': {
    title: 'Chat History',
    load: async () => (await import('./rooms')).AdminRecentlyMessagesPage,
  },
} satisfies Partial<Screens>
