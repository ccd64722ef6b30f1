import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { Answer, StandIn } from '../../tests/stand-ins/stand-in'
import { BaseEntity, FormClient, NetError } from './form-client'
import { notesServer } from './server-client'

const server = new StandIn()
  .on('POST', '/echo', ({ body, query, headers }) => ({
    body,
    token: query.get('token'),
    type: headers['content-type'],
  }))
  .on('POST', '/list', ({ bytes }) => ({ sent: bytes.toString() }))
  .on('GET', '/broken', () => new Answer(500, { Ok: false }))
  .on('GET', '/page', () => '<html>')

beforeAll(() => server.start())
beforeEach(() => {
  notesServer.url = server.address
})
afterAll(() => server.stop())

test('sends a URL-encoded form with its query', async () => {
  const reply = await FormClient.requestNetwork('POST', '/echo', {
    params: { Title: '问事 & 1+1', Usn: 3, Tags: [] },
    queryParameters: { token: 'a b/ü' },
  })
  expect(reply.data).toEqual({
    body: { Title: '问事 & 1+1', Usn: '3' },
    token: 'a b/ü',
    type: 'application/x-www-form-urlencoded;charset=UTF-8',
  })
  const list = await FormClient.requestNetwork('POST', '/list', { params: { Tags: ['a', 'b'] } })
  expect(list.data).toEqual({ sent: 'Tags=a&Tags=b' })
})

test('an error status and a page that is not JSON are answers too', async () => {
  expect(await FormClient.requestNetwork('GET', '/broken')).toEqual({ status: 500, data: { Ok: false } })
  const page = await FormClient.requestNetwork('GET', '/page')
  expect(page.data).toEqual(new BaseEntity('数据解析错误'))
})

test('a refused connection has the code 1002', async () => {
  notesServer.url = 'http://127.0.0.1:9'
  const failure = FormClient.requestNetwork('GET', '/echo')
  await expect(failure).rejects.toEqual(new NetError(1002, '网络异常，请检查你的网络！'))
  await expect(failure).rejects.toMatchObject({ code: 1002 })
})
