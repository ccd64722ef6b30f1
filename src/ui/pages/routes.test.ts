import { describe, expect, it } from 'vitest'
import { matchRoute, pathWith, read, route } from './routes'

const routes = [
  route({
    path: '/room/:room_id/chat',
    title: '',
    parameters: { roomId: read.pathInteger('room_id'), reward: read.optionalInteger('reward', 0) },
    screen: async () => () => null,
  }),
  route({
    path: '/article/:name',
    title: '',
    parameters: { name: read.pathText('name'), note: read.queryText('note'), open: read.flag('open') },
    screen: async () => () => null,
  }),
]

function open(path: string): object {
  const { entry, location } = matchRoute(routes, path)
  return entry.open(location).parameters
}

describe('matchRoute', () => {
  it.each([
    ['/room/12/chat', { roomId: 12, reward: 0 }],
    ['/room/12/chat?reward=x&other=1', { roomId: 12, reward: undefined }],
    [
      pathWith('/article/%E7%94%B2%2F', { note: '{"a":"1+1=2&?"}', open: true, left: undefined }),
      { name: '甲/', note: '{"a":"1+1=2&?"}', open: true },
    ],
  ])('decodes %s', (path, parameters) => expect(open(path)).toEqual(parameters))

  it.each([
    ['/nowhere', 'no routes for location: /nowhere'],
    ['/room/12/chat/', 'no routes'],
    ['/room/1.5/chat', '"room_id" must be a whole number'],
    ['/article/a', '"note" is missing'],
  ])('refuses %s', (path, message) => expect(() => open(path)).toThrow(message))
})
