/**
 * Every path of the application and the screen that it opens, in the order in which they are tried. A screen is
 * loaded when its path is first opened. Its machines it looks up (`provided`) or makes for itself (`useOwnBloc`).
 */
import { dateText } from '../calendar'
import { device } from '../platform'
import { type Decoder, type RouteEntry, read, route } from '../ui'
import { comingScreen } from './coming-screen'
import { note } from './note-parameter'
import { loadSettingTab } from './setting-tab'

/** A path whose screen is still to come shows an empty page with its title. */
function coming<P extends object>(
  path: string,
  title: string,
  parameters: { readonly [K in keyof P]: Decoder<P[K]> },
): RouteEntry {
  return route({ path, title, parameters, screen: async () => comingScreen(title) })
}

/** Parameters that several drawing screens share. */
const drawing = {
  galleryCopyId: read.optionalInteger('gallery_copy_id'),
  id: read.queryText('id'),
  note: read.optionalText('note'),
}

const imageEdit = {
  note: read.optionalText('note'),
  initImage: read.optionalText('init_image'),
}

export const ROUTES: readonly RouteEntry[] = [
  route({
    path: '/',
    title: '瓴枢',
    parameters: {},
    screen: async () => (await import('./index-page')).IndexPage,
  }),
  route({
    path: '/setting',
    title: '我的',
    parameters: {},
    screen: loadSettingTab,
  }),
  route({
    path: '/groupSettingPage',
    title: '档案分组',
    parameters: {},
    screen: async () => (await import('../notes/list')).GroupSettingView,
  }),
  route({
    path: '/paipanview',
    title: '排盘',
    parameters: { note },
    screen: async () => (await import('../charts')).DetailPage,
  }),
  coming('/creative-draw', '创作岛', {}),
  coming('/creative-gallery', '作品广场', {}),
  coming('/characters', '角色', {}),
  coming('/chat-chat', '聊一聊', {
    showInitialDialog: read.flag('show_initial_dialog'),
    reward: read.optionalInteger('reward', 0, undefined),
  }),
  route({
    path: '/login',
    title: '',
    parameters: { username: read.optionalText('username') },
    screen: async () => (await import('../account/sign-in')).SignInScreen,
  }),
  coming('/signin-or-signup', '登录', {
    username: read.queryText('username'),
    isSignup: read.flag('is_signup'),
    signInMethod: read.queryText('sign_in_method'),
    wechatBindToken: read.optionalText('wechat_bind_token'),
  }),
  coming('/user/change-password', '修改密码', {}),
  route({
    path: '/user/destroy',
    title: '删除账号',
    parameters: {},
    screen: async () => (await import('../account/settings')).DestroyAccountScreen,
  }),
  route({
    path: '/signup',
    title: '',
    parameters: { username: read.optionalText('username') },
    screen: async () => (await import('../account/sign-in')).SignupScreen,
  }),
  route({
    path: '/retrieve-password',
    title: '重置密码',
    parameters: { username: read.optionalText('username') },
    screen: async () => (await import('../account/sign-in')).RetrievePasswordScreen,
  }),
  coming('/chat-anywhere', '聊天', {
    chatId: read.optionalInteger('chat_id', 0, undefined),
    // The history whose machine the page uses: without an id it is the room's own, not history 0.
    chatHistoryId: read.optionalInteger('chat_id'),
    initMessage: read.optionalText('init_message'),
    model: textOrNone('model'),
    title: textOrNone('title'),
  }),
  coming('/chat-chat/history', '历史记录', {}),
  coming('/lab/avatar-selector', '选择头像', {}),
  coming('/lab/draw-board', '画板', {}),
  coming('/create-room', '创建角色', {}),
  coming('/room/:room_id/chat', '聊天', { roomId: read.pathInteger('room_id') }),
  coming('/room/:room_id/setting', '角色设置', { roomId: read.pathInteger('room_id') }),
  route({
    path: '/setting/account-security',
    title: '账号设置',
    parameters: {},
    screen: async () => (await import('../account/settings')).AccountSecurityScreen,
  }),
  route({
    path: '/setting/app-setting',
    title: '关于软件',
    parameters: {},
    screen: async () => (await import('../account/settings')).AppSettingScreen,
  }),
  coming('/lab/user-center', '用户中心', {}),
  coming('/setting/background-selector', '背景图', {}),
  coming('/setting/openai-custom', '自定义服务', { source: read.optionalText('source') }),
  coming('/creative-draw/create-upscale', '超分辨率', imageEdit),
  coming('/creative-draw/create-colorize', '图片上色', imageEdit),
  coming('/creative-draw/create-video', '图生视频', imageEdit),
  coming('/creative-draw/gallery/:id', '作品', { id: read.pathInteger('id') }),
  coming('/creative-draw/create', '绘图', {
    ...drawing,
    mode: read.queryText('mode'),
    initImage: read.optionalText('init_image'),
  }),
  coming('/creative-draw/artistic-text', '艺术二维码', { ...drawing, type: read.queryText('type') }),
  coming('/creative-draw/artistic-wordart', '艺术字', drawing),
  coming('/creative-island/history', '我的创作', { mode: read.optionalText('mode', '') }),
  coming('/creative-island/models', '模型', {}),
  coming('/creative-island/:id/history/:item_id', '创作详情', {
    itemId: read.pathInteger('item_id'),
    showError: read.flag('show_error'),
  }),
  coming('/quota-details', '充值记录', {}),
  coming('/quota-usage-statistics', '使用统计', {}),
  coming('/quota-usage-daily-details', '使用明细', {
    date: location => location.query.get('date') ?? dateText(device().clock.civil()),
  }),
  coming('/prompt-editor', '提示语', { prompt: read.optionalText('prompt', '') }),
  coming('/payment', '充值', {}),
  coming('/bind-phone', '绑定手机', { isSignIn: location => location.query.get('is_signin') !== 'false' }),
  coming('/diagnosis', '故障诊断', {}),
  coming('/free-statistics', '免费额度', {}),
  coming('/setting/custom-home-models', '常用模型', {}),
  coming('/group-chat/:group_id/chat', '群聊', { groupId: read.pathInteger('group_id') }),
  coming('/group-chat-create', '创建群聊', {}),
  coming('/group-chat/:group_id/edit', '群聊设置', { groupId: read.pathInteger('group_id') }),
  coming('/setting/user-api-keys', 'API 密钥', {}),
  coming('/notifications', '通知', {}),
  coming('/article', '文章', { id: read.optionalInteger('id', 0, 0) }),
  coming('/admin/dashboard', '管理后台', {}),
  coming('/admin/models', '模型管理', {}),
  coming('/admin/models/create', '新增模型', {}),
  coming('/admin/models/edit/:id', '编辑模型', { id: read.pathText('id') }),
  coming('/admin/channels', '渠道管理', {}),
  coming('/admin/channels/create', '新增渠道', {}),
  coming('/admin/channels/edit/:id', '编辑渠道', { id: read.pathInteger('id') }),
  coming('/admin/users', '用户管理', {}),
  coming('/admin/users/:id', '用户详情', { id: read.pathInteger('id') }),
  coming('/admin/payment/histories', '支付记录', {}),
  coming('/admin/order-statistics', '订单统计', {}),
  coming('/admin/users/:id/rooms', '用户房间', { userId: read.pathInteger('id') }),
  coming('/admin/users/:id/rooms/:room_id/messages', '聊天记录', {
    userId: read.pathInteger('id'),
    roomId: read.pathInteger('room_id'),
    roomType: read.queryInteger('room_type'),
  }),
  coming('/admin/recently-messages', '最近消息', {}),
]

/** An empty text counts as none. */
function textOrNone(name: string): Decoder<string | undefined> {
  return location => location.query.get(name) || undefined
}
