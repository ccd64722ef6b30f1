/** The screens of the administrators' console. */
import { coming, type Screens } from '../ui'

export const ADMIN_SCREENS = {
  '/admin/dashboard': coming('管理后台'),
  '/admin/models': coming('模型管理'),
  '/admin/models/create': coming('新增模型'),
  '/admin/models/edit/:id': coming('编辑模型'),
  '/admin/channels': coming('渠道管理'),
  '/admin/channels/create': coming('新增渠道'),
  '/admin/channels/edit/:id': coming('编辑渠道'),
  '/admin/users': coming('用户管理'),
  '/admin/users/:id': coming('用户详情'),
  '/admin/users/:id/rooms': coming('用户房间'),
  '/admin/users/:id/rooms/:room_id/messages': coming('聊天记录'),
  '/admin/payment/histories': coming('支付记录'),
  '/admin/order-statistics': coming('订单统计'),
  '/admin/recently-messages': coming('最近消息'),
} satisfies Partial<Screens>
