/** The rooms of the server and of this device, and the lists of conversations. */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { startAiServer } from '../../../tests/stand-ins/ai-server'
import { provide, useConfiguration } from '../../base'
import {
  CacheRepository,
  ChatMessageRepository,
  Message,
  openSystemDatabase,
  SettingRepository,
} from '../../local'
import { useDevice } from '../../platform'
import { nodeDatabase } from '../../platform/node'
import { RecordingDevice } from '../../platform/recording'
import { APIServer, connectServers, HttpClient } from '../../servers'
import { ChatChatBloc, ChatChatDeleteHistory } from './chat-chat-bloc'
import { ChatHistoryDatasource } from './histories'
import { RoomBloc } from './room-bloc'
import {
  GalleryRoomCopyEvent,
  RoomCreateEvent,
  RoomDeleteEvent,
  RoomLoadEvent,
  type RoomState,
  RoomsLoadEvent,
  RoomUpdateEvent,
} from './room-states'

const server = await startAiServer()
const account = server.accounts.add('reader')
let settings: SettingRepository
let store: ChatMessageRepository
let rooms: RoomBloc
let states: RoomState[]

vi.spyOn(console, 'log').mockReturnValue()
afterAll(() => server.stop())
beforeEach(async () => {
  useDevice(new RecordingDevice({ openDatabase: nodeDatabase }))
  useConfiguration({ aiServerAddress: server.address })
  const database = await openSystemDatabase()
  settings = provide(SettingRepository, await SettingRepository.load(database))
  provide(CacheRepository, new CacheRepository(database))
  store = provide(ChatMessageRepository, new ChatMessageRepository(database))
  connectServers(settings)
  HttpClient.cleanCache()
  server.healAll()
  rooms = new RoomBloc()
  states = []
  rooms.subscribe(state => states.push(state))
})
const signIn = () => settings.set('api-token', server.accounts.signIn(account))
const draft = { name: '译者', model: 'deepai:text2img', systemPrompt: '译', maxContext: 3 }

test('a room of the server keeps what its form does not show, and its vendor', async () => {
  await signIn()
  const id = await APIServer.createRoom({
    name: 'r',
    vendor: '',
    model: 'm',
    description: '说明',
    initMessage: '你好',
  })
  await rooms.add(new RoomUpdateEvent(id, draft))
  const saved = {
    name: '译者',
    model: 'deepai:text2img',
    description: '说明',
    initMessage: '你好',
    maxContext: 3,
  }
  expect(states.at(-1)).toMatchObject({ kind: 'roomLoaded', roomId: id, room: saved })
  expect(await APIServer.room(id)).toMatchObject({ vendor: 'deepai', model: 'text2img' })

  const asked = { userId: account.id, roomId: id, title: 't', lastMessage: 't' }
  const plain = await store.createChatHistory({ ...asked, model: 'text2img' })
  const other = await store.createChatHistory({ ...asked, model: 'gpt-4o' })
  for (const [history, model] of [
    [plain, 'deepai:text2img'],
    [other, 'gpt-4o'],
  ] as const) {
    await rooms.add(new RoomLoadEvent(1, history.id!))
    expect(states.at(-1)).toMatchObject({ roomId: 1, room: { id, model }, isStandIn: false })
  }
})

test('a room that has gone, examples that cannot be read, and a server that cannot', async () => {
  await signIn()
  server.fail({ kind: 'status', status: 400, path: 'examples' })
  await rooms.add(new RoomLoadEvent(99))
  expect(states.at(-1)).toMatchObject({
    roomId: 99,
    room: { id: 1 },
    isStandIn: true,
    examples: [],
    error: undefined,
  })
  HttpClient.cleanCache()
  server.fail({ kind: 'status', status: 400, path: 'rooms', times: 2 })
  await rooms.add(new RoomLoadEvent(99))
  expect(states.at(-1)).toMatchObject({ roomId: 99, room: { id: null, name: '-' }, error: expect.any(Error) })
})

test('a late list neither replaces a newer one nor reaches the next user', async () => {
  await signIn()
  await expect.poll(() => rooms.state.kind).toBe('initial')
  const late = { kind: 'delay', path: '/v2/rooms', milliseconds: 150 } as const
  server.fail(late)
  const older = rooms.add(new RoomsLoadEvent(true))
  await expect.poll(() => server.requests.at(-1)?.path).toBe('/v2/rooms')
  const { id } = await APIServer.rooms({ cache: false }).then(({ rooms }) => rooms[0])
  await rooms.add(new RoomDeleteEvent(id))
  const newer = rooms.state
  await older
  expect(rooms.state).toBe(newer)

  server.fail(late)
  const foreign = rooms.add(new RoomsLoadEvent(true))
  await settings.set('api-token', '')
  await foreign
  expect(rooms.state.kind).toBe('initial')
})

test('rooms of this device are made, changed and deleted; those of a user are not among them', async () => {
  await rooms.add(new RoomCreateEvent({ ...draft, model: undefined }))
  expect(states.map(({ kind }) => kind)).toEqual(['roomsLoading', 'roomOperationResult', 'roomsLoaded'])
  const [{ id }] = await store.rooms(null).then(all => all.filter(({ name }) => name === '译者'))
  await rooms.add(new RoomUpdateEvent(id!, { name: '', systemPrompt: '', maxContext: 0 }))
  await rooms.add(new RoomsLoadEvent(true))
  expect(states.at(-1)).toMatchObject({ rooms: [{ id, name: '译者', model: 'gpt-4o', maxContext: 0 }] })
  await signIn()
  await expect.poll(() => rooms.state.kind).toBe('initial')
  await rooms.add(new GalleryRoomCopyEvent([1]))
  expect(states.at(-1)).toMatchObject({
    success: true,
    redirect: expect.stringMatching(/^\/room\/\d+\/chat$/),
  })
  await settings.set('api-token', '')
  await rooms.add(new RoomDeleteEvent(id!))
  await rooms.add(new RoomDeleteEvent(1))
  expect(states.at(-1)).toMatchObject({ rooms: [] })
  expect(await store.room(1)).toBeDefined()
})

test('a search takes every sign for a letter, and finds no deleted conversation', async () => {
  const ids: string[] = []
  for (const text of ['涨了 100%', '涨了 100 点', 'a_b']) {
    const { id } = await store.createChatHistory({
      userId: null,
      roomId: 1,
      title: text,
      model: null,
      lastMessage: '',
    })
    ids.push(id!)
    const message = Message.fromJson({
      id: 0,
      role: 'sender',
      type: 'text',
      text,
      chat_history_id: id,
      room_id: 1,
      ts: 1,
    })
    await store.sendMessage(message)
  }
  const find = async (keyword: string) => {
    const request = { page: 1, startId: 0, forceRefresh: false }
    return (await ChatHistoryDatasource(keyword)(request)).data.map(({ title }) => title)
  }
  expect(await Promise.all(['100%', '100', '_', 'A_', '\\'].map(find))).toEqual([
    ['涨了 100%'],
    ['涨了 100 点', '涨了 100%'],
    ['a_b'],
    ['a_b'],
    [],
  ])
  const list = new ChatChatBloc()
  await list.add(new ChatChatDeleteHistory(ids[0]))
  expect(list.state).toMatchObject({ histories: [{ id: ids[2] }, { id: ids[1] }], error: undefined })
  expect(await find('100%')).toEqual([])
})
