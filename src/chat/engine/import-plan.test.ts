import { expect, test } from 'vitest'
import { Message } from '../../local'
import { MessageInServer } from '../../servers'
import { planImport } from './import-plan'

const MINUTE = 60_000
const HERE = { userId: 3, now: 120 * MINUTE }
/** "问甲" or "答甲", at that minute; an answer belongs to the question before it. */
function serverMessages(...texts: string[]): MessageInServer[] {
  return texts.map((text, index) => {
    const time = new Date(index * MINUTE).toISOString()
    const role = text.startsWith('问') ? 1 : 2
    const pid = role === 1 ? 0 : 100 + index - 1
    return MessageInServer.fromJson({
      id: 100 + index,
      room_id: 1,
      chat_id: 5,
      message: text.slice(1),
      role,
      pid,
      CreatedAt: time,
      UpdatedAt: time,
    })
  })
}

/** The same on this device, whose clock is an hour ahead. */
function localMessages(
  ...rows: (string | { text: string; serverId?: number; extra?: string; status?: number })[]
) {
  return rows.map((row, index) => {
    const { text, serverId, extra, status = 1 } = typeof row === 'string' ? { text: row } : { ...row }
    const isQuestion = text.startsWith('问')
    return Message.fromJson({
      id: 1 + index,
      role: isQuestion ? 'sender' : 'receiver',
      type: 'text',
      text: text.slice(1),
      ref_id: isQuestion ? null : index,
      server_id: serverId,
      extra,
      status,
      ts: (60 + index) * MINUTE,
    })
  })
}

test.each([
  {
    name: 'what has its ids already',
    server: ['问甲', '答乙'],
    local: [
      { text: '问甲', serverId: 100 },
      { text: '答乙', serverId: 101 },
    ],
    known: [],
    added: [],
  },
  {
    name: 'what was asked here takes the ids',
    server: ['问甲', '答乙'],
    local: ['问甲', '答乙'],
    known: [
      [1, 100, '甲'],
      [2, 101, '乙'],
    ],
    added: [],
  },
  {
    name: 'a stopped answer takes the fuller text',
    server: ['问甲', '答乙丙丁'],
    local: ['问甲', '答乙丙'],
    known: [
      [1, 100, '甲'],
      [2, 101, '乙丙丁'],
    ],
    added: [],
  },
  {
    name: 'and keeps its own when that is the fuller one',
    server: ['问甲', '答乙'],
    local: ['问甲', '答乙丙'],
    known: [
      [1, 100, '甲'],
      [2, 101, '乙丙'],
    ],
    added: [],
  },
  {
    name: 'of equal questions the last ones are meant',
    server: ['问甲', '答丙'],
    local: ['问甲', '答乙', '问甲', '答丙'],
    known: [
      [3, 100, '甲'],
      [4, 101, '丙'],
    ],
    added: [],
  },
  {
    name: 'a question that never got there has no twin',
    server: ['问甲', '答乙'],
    local: [{ text: '问甲', status: 2, extra: '{"refused":true}' }],
    known: [],
    added: ['甲', '乙'],
  },
  {
    name: 'a lost answer is found',
    server: ['问甲', '答乙'],
    local: [{ text: '问甲', status: 2, extra: '{"error":"x"}' }],
    known: [[1, 100, '甲']],
    added: ['乙'],
  },
  {
    name: 'another phone’s messages, without an empty answer',
    server: ['问甲', '答乙', '问丙', '答'],
    local: ['问甲', '答乙'],
    known: [
      [1, 100, '甲'],
      [2, 101, '乙'],
    ],
    added: ['丙'],
  },
  {
    name: 'the question of an answer that broke off, which another phone asked again',
    server: ['问继续', '答甲乙', '问继续', '答丙丁'],
    local: ['问继续', '答甲'],
    known: [
      [1, 100, '继续'],
      [2, 101, '甲乙'],
    ],
    added: ['继续', '丙丁'],
  },
  {
    name: 'of two questions that would do, the one that was asked at that time',
    server: ['问甲', '答乙', '问继续', '答好一', '问继续', '答好二'],
    local: [
      { text: '问甲', serverId: 100 },
      { text: '答乙', serverId: 101 },
      '问丙',
      '问丁',
      '问继续',
      '答好',
    ],
    known: [
      [5, 104, '继续'],
      [6, 105, '好二'],
    ],
    added: ['继续', '好一'],
  },
  {
    name: 'a question that got its answer at the second try, also where its first copy came back',
    server: ['问丙', '答丁', '问甲', '问甲', '答乙'],
    local: [
      { text: '问甲', serverId: 102 },
      { text: '问丙', serverId: 100 },
      { text: '答丁', serverId: 101 },
      { text: '问甲', serverId: 103 },
      { text: '答乙', serverId: 104 },
    ],
    known: [],
    added: [],
    removed: [1],
  },
  {
    name: 'a question that got its answer at the second try, on a new phone',
    server: ['问甲', '问甲', '答乙'],
    local: [],
    known: [],
    added: ['甲', '乙'],
  },
  {
    name: 'a refused question that the server has kept without an answer',
    server: ['问甲'],
    local: [{ text: '问甲', status: 2, extra: '{"refused":true}' }],
    known: [[1, 100, '甲']],
    added: [],
  },
  {
    name: 'an answer that began here and not a failed question before it',
    server: ['问甲', '问甲', '答乙丙', '问甲'],
    local: [{ text: '问甲', status: 2, extra: '{"refused":true}' }, '问甲', '答乙'],
    known: [
      [2, 101, '甲'],
      [3, 102, '乙丙'],
    ],
    added: ['甲'],
  },
  {
    name: 'the same words twice, while the server is still writing the first answer',
    server: ['问甲', '答', '问甲', '答乙'],
    local: ['问甲', '答乙丙', '问甲', '答乙'],
    known: [
      [1, 100, '甲'],
      [3, 102, '甲'],
      [4, 103, '乙'],
    ],
    added: [],
  },
])('$name', ({ server, local, known, added, removed = [] }) => {
  const plan = planImport(serverMessages(...server), localMessages(...local), HERE)
  expect(plan.known.map(({ id, serverId, text }) => [id, serverId, text])).toEqual(known)
  expect(plan.added.map(({ text }) => text)).toEqual(added)
  expect(plan.removed).toEqual(removed)
})

test('an answer that is whole now no longer says why it had broken off', () => {
  const local = localMessages('问甲', { text: '答乙丙', extra: '{"info":"网络异常","states":[]}' })
  const { known } = planImport(serverMessages('问甲', '答乙丙丁'), local, HERE)
  expect(known.at(-1)).toMatchObject({ text: '乙丙丁', extra: '{"states":[]}' })
})

test('an answer that the server is still writing is marked until it is whole, or nothing more is to be expected', () => {
  const soon = { ...HERE, now: 2 * MINUTE }
  const at = (status: number, ...texts: string[]) =>
    serverMessages(...texts).map(message => ({ ...message, status }))
  const [question, half] = planImport(at(0, '问甲', '答乙'), [], soon).added.map((message, index) => ({
    ...message,
    id: 1 + index,
    refId: index || null,
  }))
  expect([question.extra, half.extra]).toEqual([null, expect.stringContaining('不完整')])
  const next = (status: number, text: string, moment = soon) =>
    planImport(at(status, '问甲', text), [question, half], moment).known
  expect(next(0, '答乙')).toEqual([])
  expect(next(0, '答乙丙')).toMatchObject([{ text: '乙丙', extra: half.extra }])
  expect(next(1, '答乙')).toMatchObject([{ text: '乙', extra: '{}' }])
  expect(next(0, '答乙', HERE)).toMatchObject([{ text: '乙', extra: '{}' }])
})

test('an answered question has not failed, and new messages stand in the time of this device', () => {
  const local = localMessages({ text: '问甲', status: 2, extra: '{"error":"x","a":1}' })
  const plan = planImport(serverMessages('问甲', '答乙', '问丙', '答丁'), local, HERE)
  expect(plan.known).toMatchObject([{ status: 1, extra: '{"a":1}' }])
  expect(plan.added).toMatchObject([
    { text: '乙', ts: 60 * MINUTE + 1, refId: 100, userId: 3, chatHistoryId: '5' },
    { text: '丙', ts: 62 * MINUTE },
    { text: '丁', ts: 62 * MINUTE + 1 },
  ])
})

test('the order of the server counts, whatever the clocks say', () => {
  const local = localMessages({ text: '问丙', serverId: 102 }, { text: '答丁', serverId: 103 }, '问戊', {
    text: '问甲',
    serverId: 100,
  })
  const { known, added } = planImport(serverMessages('问甲', '答乙', '问丙', '答丁'), local, HERE)
  expect(known).toMatchObject([{ text: '甲', ts: 60 * MINUTE - 2 }])
  expect(added).toMatchObject([{ text: '乙', ts: 60 * MINUTE - 1 }])
  // Nothing tells how far this clock is ahead.
  const elsewhere = planImport(serverMessages('问甲', '答乙'), localMessages('问丙'), HERE)
  expect(elsewhere.added).toMatchObject([{ ts: 60 * MINUTE + 1 }, { ts: 60 * MINUTE + 2 }])
})

test('new messages stand in their place also where their neighbours leave no room', () => {
  const texts = ['问甲', '答乙', '问丙', '答丁', '问戊', '答己']
  const local = localMessages(
    ...[0, 1, 4, 5].map(index => ({ text: texts[index], serverId: 100 + index })),
  ).map((message, index) => ({ ...message, ts: 60 * MINUTE + index }))
  const { known, added } = planImport(serverMessages(...texts), local, HERE)
  const times = new Map([...local, ...known, ...added].map(({ serverId, ts }) => [serverId, ts]))
  expect([100, 101, 102, 103, 104, 105].map(id => (times.get(id) ?? 0) - 60 * MINUTE)).toEqual([
    0, 1, 2, 3, 4, 5,
  ])
})
