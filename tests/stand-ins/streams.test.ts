/** What the stand-in AI server gives to the tests of its features: streams, faults, and one list of accounts. */
import { afterAll, afterEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { startAiServer } from './ai-server'
import type { Fault } from './faults'
import { startNotesServer } from './notes-server'

const notes = await startNotesServer()
const server = await startAiServer({ accounts: notes.accounts })
const token = notes.signIn('reader')
const headers = { Authorization: `Bearer ${token}` }
/** A busy machine may take its time. */
const PATIENTLY = { timeout: 15_000 }
/** Where the work behind each stream ended. */
const left: number[] = []
/** How many pieces have reached a client. */
let arrived = 0

/**
 * The `finally` runs when the count is complete and also when the consumer ends the generator
 * early. The count rises before the yield, so a generator ended while it rests at its third piece
 * leaves 3.
 */
async function* countTo(last: number) {
  let count = 0
  try {
    while (count < last) yield { count: ++count }
  } finally {
    left.push(count)
  }
}
for (const method of ['POST', 'SOCKET']) server.onUser(method, '/trial/count', () => countTo(3))
server.onUser('POST', '/trial/endless', () => countTo(Number.POSITIVE_INFINITY))

afterEach(() => {
  server.healAll()
  // Emptied in place, because the generators push into this same array.
  left.length = 0
  arrived = 0
})
afterAll(() => Promise.all([notes.stop(), server.stop()]))

/** All that arrives, and how it ended. */
async function askForEvents(): Promise<string> {
  let text = ''
  try {
    const answer = await fetch(`${server.address}/trial/count`, { method: 'POST', headers })
    for await (const chunk of answer.body!) {
      text += Buffer.from(chunk)
      arrived++
    }
  } catch {
    // A broken connection makes the loop throw, and what came before it stays in the text: `data:
    // {"count":1}|broken`.
    text += 'broken'
  }
  return text.replaceAll('\n\n', '|')
}

function askOverSocket(authorization = token): Promise<string> {
  const address = `${server.address.replace('http', 'ws')}/trial/count?authorization=${authorization}`
  return new Promise(resolve => {
    const socket = new WebSocket(address)
    let text = ''
    // The server upgrades the connection first and handles the request only when a first message
    // comes.
    socket.onopen = () => socket.send('{}')
    socket.onmessage = ({ data }) => {
      text += `${data}|`
      arrived++
    }
    // 1000 is a proper close, also after a frame with an error; 1006 means that the connection
    // broke without one.
    socket.onclose = ({ code }) => resolve(text + code)
  })
}

const CASES: readonly { name: string; fault?: Fault; events: string; frames: string }[] = [
  {
    name: 'whole',
    events: 'data: {"count":1}|data: {"count":2}|data: {"count":3}|data: [DONE]|',
    frames: '{"count":1}|{"count":2}|{"count":3}|1000',
  },
  {
    name: 'cut after a piece, while the server works on',
    fault: { kind: 'lose', pieces: 1 },
    events: 'data: {"count":1}|broken',
    frames: '{"count":1}|1006',
  },
  {
    name: 'ended with an error after all pieces',
    fault: { kind: 'status', status: 503, pieces: 3 },
    events:
      'data: {"count":1}|data: {"count":2}|data: {"count":3}|{"error":{"code":503,"message":"the stand-in was told to fail"}}|',
    frames: '{"count":1}|{"count":2}|{"count":3}|{"code":503,"error":"the stand-in was told to fail"}|1000',
  },
]

test.each(CASES)('a stream comes $name', async ({ fault, events, frames }) => {
  // Once for the request over HTTP, once for the socket.
  if (fault) server.fail({ ...fault, times: 2 })
  expect(await askForEvents()).toBe(events)
  expect(await askOverSocket()).toBe(frames)
  // After a cut at piece 1 the server still draws pieces 2 and 3, perhaps later than the client
  // sees the break, hence the poll.
  await expect.poll(() => left, PATIENTLY).toEqual([3, 3])
})

test('a client that leaves a slow stream ends its work; a stop ends silent ones', async () => {
  server.fail({ kind: 'delay', milliseconds: 20 })
  const leaving = new AbortController()
  const answer = await fetch(`${server.address}/trial/endless`, {
    method: 'POST',
    headers,
    signal: leaving.signal,
  })
  await answer.body!.getReader().read()
  leaving.abort()
  // An endless count gets to its `finally` only because `sendPieces` returns once the client has
  // gone. Where it stood depends on timing, so just the number of ends is checked.
  await expect.poll(() => left, PATIENTLY).toHaveLength(1)

  server.fail({ kind: 'hang', pieces: 1, times: 2 })
  const open = [askForEvents(), askOverSocket()]
  // Both clients must have read their piece before the stop, or it could be missing from the texts
  // below.
  await expect.poll(() => arrived, PATIENTLY).toBe(2)
  await server.stop()
  expect(await Promise.all(open)).toEqual(['data: {"count":1}|broken', '{"count":1}|1006'])
  await server.start()
})

test('nobody without a valid token is answered, and the console is for the administrator alone', async () => {
  server.on('GET', '/v1/admin/trial', () => ({}))
  const statusFor = async (path: string, bearer: string) =>
    (await fetch(server.address + path, { headers: { Authorization: `Bearer ${bearer}` } })).status
  const forged = `a.${Buffer.from('{"id":1}').toString('base64url')}.c`
  const administrator = notes.accounts.signIn(notes.accounts.administrator)
  expect(await Promise.all([forged, token].map(bearer => statusFor('/v1/users/quota', bearer)))).toEqual([
    401, 200,
  ])
  expect(
    await Promise.all([forged, token, administrator].map(bearer => statusFor('/v1/admin/trial', bearer))),
  ).toEqual([401, 403, 200])
  // Over a socket the refusal is a frame with its code, followed by an ordinary close.
  expect(await askOverSocket(forged)).toMatch(/^{"code":401.*1000$/)
})

test('what is done twice, or whose answer is lost, is done all the same', async () => {
  const ask = () =>
    fetch(`${server.address}/trial/buy`, { method: 'POST', headers }).then(answer => answer.ok)
  server.onUser('POST', '/trial/buy', account => ({ done: server.accounts.charge(account, 300, 'trial') }))
  server.fail({ kind: 'twice', path: 'buy' })
  expect(await ask()).toBe(true)
  server.fail({ kind: 'lose', path: 'buy' })
  await expect(ask()).rejects.toThrow()
  const quota = await fetch(`${server.address}/v1/users/quota`, { headers }).then(answer => answer.json())
  // Two charges from `twice` and one from `lose` take 900, so 100 is what remains of 1000.
  expect(quota).toMatchObject({ total: 100 })
})
