import { beforeAll, expect, test } from 'vitest'
import { Note } from '../notes'
import { useDevice } from '../platform'
import { RecordingDevice } from '../platform/recording'
import { matchRoute, pathWith } from '../ui'
import { ROUTES } from './routes'

beforeAll(() => {
  useDevice(new RecordingDevice({ now: { year: 2026, month: 3, day: 7, hour: 23, minute: 30, second: 0 } }))
})

function open(path: string) {
  const { entry, location } = matchRoute(ROUTES, path)
  return { pattern: entry.path, parameters: entry.open(location).parameters }
}

/** What is asked for, and the parameters its screen is given. The pattern is the path itself unless it is named. */
const OPENED: readonly (readonly [path: string, parameters?: object, pattern?: string])[] = [
  ['/'],
  ['/setting'],
  ['/groupSettingPage'],
  ['/creative-draw'],
  ['/creative-gallery'],
  ['/characters'],
  ['/chat-chat', { showInitialDialog: false, reward: 0 }],
  ['/chat-chat?show_initial_dialog=true&reward=x', { showInitialDialog: true, reward: undefined }],
  ['/login', { username: undefined }],
  [
    '/signin-or-signup?username=%E7%94%B2%2B1&is_signup=true&sign_in_method=sms_code',
    { username: '甲+1', isSignup: true, signInMethod: 'sms_code', wechatBindToken: undefined },
  ],
  ['/user/change-password'],
  ['/user/destroy'],
  ['/signup?username=a', { username: 'a' }],
  ['/retrieve-password', { username: undefined }],
  [
    '/chat-anywhere?model=&title=',
    { chatId: 0, chatHistoryId: undefined, initMessage: undefined, model: undefined, title: undefined },
  ],
  [
    '/chat-anywhere?chat_id=12&init_message=hi&model=a%3Ab&title=t',
    { chatId: 12, chatHistoryId: 12, initMessage: 'hi', model: 'a:b', title: 't' },
  ],
  ['/chat-chat/history'],
  ['/lab/avatar-selector'],
  ['/lab/draw-board'],
  ['/create-room'],
  ['/room/3/chat', { roomId: 3 }, '/room/:room_id/chat'],
  ['/room/3/setting', { roomId: 3 }, '/room/:room_id/setting'],
  ['/setting/account-security'],
  ['/setting/app-setting'],
  ['/lab/user-center'],
  ['/setting/background-selector'],
  ['/setting/openai-custom?source=a', { source: 'a' }],
  ['/creative-draw/create-upscale?note=n', { note: 'n', initImage: undefined }],
  ['/creative-draw/create-colorize?init_image=i', { note: undefined, initImage: 'i' }],
  ['/creative-draw/create-video', { note: undefined, initImage: undefined }],
  ['/creative-draw/gallery/5', { id: 5 }, '/creative-draw/gallery/:id'],
  [
    '/creative-draw/create?mode=m&id=i&gallery_copy_id=7',
    { galleryCopyId: 7, mode: 'm', id: 'i', note: undefined, initImage: undefined },
  ],
  [
    '/creative-draw/artistic-text?type=t&id=i&gallery_copy_id=x',
    { galleryCopyId: undefined, type: 't', id: 'i', note: undefined },
  ],
  ['/creative-draw/artistic-wordart?id=i', { galleryCopyId: undefined, id: 'i', note: undefined }],
  ['/creative-island/history', { mode: '' }],
  ['/creative-island/models'],
  [
    '/creative-island/x/history/7?show_error=true',
    { itemId: 7, showError: true },
    '/creative-island/:id/history/:item_id',
  ],
  ['/quota-details'],
  ['/quota-usage-statistics'],
  ['/quota-usage-daily-details', { date: '2026-03-07' }],
  ['/quota-usage-daily-details?date=2025-12-31', { date: '2025-12-31' }],
  ['/prompt-editor', { prompt: '' }],
  ['/payment'],
  ['/bind-phone', { isSignIn: true }],
  ['/bind-phone?is_signin=false', { isSignIn: false }],
  ['/diagnosis'],
  ['/free-statistics'],
  ['/setting/custom-home-models'],
  ['/group-chat/4/chat', { groupId: 4 }, '/group-chat/:group_id/chat'],
  ['/group-chat-create'],
  ['/group-chat/4/edit', { groupId: 4 }, '/group-chat/:group_id/edit'],
  ['/setting/user-api-keys'],
  ['/notifications'],
  ['/article', { id: 0 }],
  ['/article?id=abc&other=1', { id: 0 }],
  ['/admin/dashboard'],
  ['/admin/models'],
  ['/admin/models/create'],
  ['/admin/models/edit/gpt%2F4', { id: 'gpt/4' }, '/admin/models/edit/:id'],
  ['/admin/channels'],
  ['/admin/channels/create'],
  ['/admin/channels/edit/2', { id: 2 }, '/admin/channels/edit/:id'],
  ['/admin/users'],
  ['/admin/users/9', { id: 9 }, '/admin/users/:id'],
  ['/admin/payment/histories'],
  ['/admin/order-statistics'],
  ['/admin/users/9/rooms', { userId: 9 }, '/admin/users/:id/rooms'],
  [
    '/admin/users/9/rooms/8/messages?room_type=1',
    { userId: 9, roomId: 8, roomType: 1 },
    '/admin/users/:id/rooms/:room_id/messages',
  ],
  ['/admin/recently-messages'],
]

for (const [path, parameters = {}, pattern = path.split('?')[0]] of OPENED) {
  test(`opens ${path}`, () => expect(open(path)).toEqual({ pattern, parameters }))
}

test('a chart carries its whole note', () => {
  const note = Object.assign(new Note(), { Title: '100% & 甲+乙?', PaipanType: 10 })
  const path = pathWith('/paipanview', { note_json: JSON.stringify(note) })
  expect(open(path).parameters).toEqual({ note })
})

test('the cases above and the note leave none of the 65 paths out', () => {
  const opened = new Set(OPENED.map(([path]) => open(path).pattern))
  expect(ROUTES.map(entry => entry.path).filter(path => !opened.has(path))).toEqual(['/paipanview'])
  expect(ROUTES).toHaveLength(65)
})

test.each([
  ['/nowhere', 'no routes for location: /nowhere'],
  ['/room/x/chat', '"room_id"'],
  ['/creative-island/5/history/abc', '"item_id"'],
  ['/signin-or-signup?username=a', '"sign_in_method"'],
  ['/paipanview', '"note_json"'],
  ['/paipanview?note_json=%5B%5D', 'expected a record'],
  ['/paipanview?note_json=%7B', 'JSON'],
])('%s cannot be shown', (path, reason) => {
  expect(() => open(path)).toThrow(reason)
})
