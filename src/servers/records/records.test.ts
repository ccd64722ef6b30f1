import { expect, test } from 'vitest'
import { decodeJson, encodeJson } from '../../base'
import { FreeModelCount, QuotaDetail, SignInResp, UserControl, UserInfo } from './account'
import { ChatExample, chatMessageToJson, PromptCategory } from './chat'
import { Capabilities, NotifyMessage, PromotionEvent } from './info'
import { HomeModelV2, modelOf, modelPrice, ServerModel } from './models'
import { readPagedData } from './paging'
import { GroupMessage, MessageInServer, RoomInServer } from './rooms'

const model = { id: 'openai:gpt-4o', name: 'GPT', category: 'openai', is_chat: true, is_image: false }
const day = '2024-05-01T08:00:00+08:00'

test.each([
  { name: 'a model’s badge is its first character', of: ServerModel.fromJson(model), is: { shortName: 'G' } },
  {
    name: 'the short name goes before the name',
    of: ServerModel.fromJson({ ...model, short_name: '文心' }),
    is: { shortName: '文' },
  },
  {
    name: 'the chat’s model has no vendor',
    of: modelOf(ServerModel.fromJson({ ...model, id: 'a:b:c' })),
    is: { id: 'b:c', text: 'a:b:c' },
  },
  {
    name: 'a price',
    of: modelPrice({ priceInfo: '{"input":2,"note":"x"}' }),
    is: { input: 2, output: 0, request: 0 },
  },
  { name: 'no price', of: modelPrice({ priceInfo: '' }), is: { input: 0, output: 0, request: 0 } },
  {
    name: 'a price in words',
    of: modelPrice({ priceInfo: '免费' }),
    is: { input: 0, output: 0, request: 0 },
  },
  {
    name: 'the server’s home models are not taken over',
    of: Capabilities.fromJson({ home_models: [1], home_route: '/x' }),
    is: { homeModels: [], homeRoute: '/', showHomeModelDescription: true, supportApiKeys: false },
  },
  {
    name: 'a banner with an unknown button',
    of: PromotionEvent.fromJson({ content: 'c', click_button_type: 'URL' }),
    is: { clickButtonType: 'none', closeable: false },
  },
  {
    name: 'a notification opens the article of its own id',
    of: NotifyMessage.fromJson({ id: 3, article_id: null, title: 't', content: 'c' }),
    is: { articleId: 3, createdAt: null },
  },
  {
    name: 'an empty user control',
    of: UserControl.fromJson({}),
    is: { enableInvite: true, isSetPwd: false },
  },
  {
    name: 'credits made when their time began',
    of: QuotaDetail.fromJson({
      id: 1,
      user_id: 1,
      quota: 1,
      rest: 1,
      expired: false,
      period_start_at: day,
      period_end_at: day,
    }),
    is: { createdAt: Date.UTC(2024, 4, 1) },
  },
  { name: 'a free model without a name', of: FreeModelCount.fromJson({ model: 'm' }), is: { name: 'm' } },
  {
    name: 'an example’s models are texts',
    of: ChatExample.fromJson({ title: 't', models: [1, 'a'] }),
    is: { models: ['1', 'a'], tags: [] },
  },
  {
    name: 'a group message without a readable time',
    of: GroupMessage.fromJson({ id: 1, role: 2, group_id: 1, CreatedAt: 'soon', UpdatedAt: day }),
    is: { role: 'assistant', createdAt: null, updatedAt: Date.UTC(2024, 4, 1) },
  },
  {
    name: 'a page without numbers',
    of: readPagedData({ data: [] }, HomeModelV2.fromJson),
    is: { page: 1, perPage: 20, total: undefined },
  },
])('$name', ({ of, is }) => {
  expect(of).toMatchObject(is)
})

test('the notes server’s answers become the records of the AI server', () => {
  const signIn = { Ok: true, AiId: 7, UserId: 'u7', Username: '张', Token: 't' }
  expect(SignInResp.toJson(SignInResp.fromJson(signIn))).toEqual({
    id: 7,
    user_id_str: 'u7',
    name: '张',
    email: null,
    phone: null,
    token: 't',
    is_new_user: false,
    reward: 0,
    need_bind_phone: false,
  })
  const quota = { quota: 3, used: 1, rest: 2 }
  const info = UserInfo.fromResJson({ Username: '张', AIUserInfo: { user: { id: 7 }, quota } })
  expect(info.control).toMatchObject({ enableInvite: false, isSetPwd: false, withLab: false })
  expect(UserInfo.fromJson(UserInfo.toJson(info))).toEqual(info)
})

test('a chat history’s 64-bit id comes back as it went', () => {
  const json = `{"chat_id":2305843009213693953,"message":"at 12345678901234567890","CreatedAt":"${day}","UpdatedAt":"${day}"}`
  const message = MessageInServer.fromJson(decodeJson(json))
  expect(message).toMatchObject({ chatId: '2305843009213693953', message: 'at 12345678901234567890' })
  expect(encodeJson(MessageInServer.toJson(message))).toContain('"chat_id":2305843009213693953,')
})

test('a room writes its times under other keys than it reads', () => {
  const room = RoomInServer.fromJson({ id: 1, user_id: 2, name: 'r', CreatedAt: day, members: [5] })
  expect(RoomInServer.toJson(room)).toMatchObject({
    created_at: '2024-05-01T00:00:00.000Z',
    updated_at: null,
    members: ['5'],
  })
})

test('prompt categories hold categories', () => {
  const tree = {
    name: 'a',
    children: [{ name: 'b', children: [], tags: [{ name: 'n', value: 'v' }] }],
    tags: [],
  }
  expect(PromptCategory.toJson(PromptCategory.fromJson(tree))).toEqual(tree)
  const broken = { name: 'a', children: [{ name: 'b' }, {}] }
  expect(() => PromptCategory.fromJson(broken)).toThrow(
    'PromptCategory.children[1].name: expected text, found nothing',
  )
})

test.each([
  { message: {}, parts: undefined },
  { message: { images: ['u'] }, parts: ['image_url', 'text'] },
  { message: { images: ['u'], file: '{"name":"f"}' }, parts: ['file', 'image_url', 'text'] },
  { message: { images: [], file: 'not json' }, parts: ['text'] },
])('a question with $message has the parts $parts', ({ message, parts }) => {
  const { multipart_content } = chatMessageToJson({ role: 'user', content: 'q', ...message })
  expect((multipart_content as { type: string }[] | undefined)?.map(part => part.type)).toEqual(parts)
})
