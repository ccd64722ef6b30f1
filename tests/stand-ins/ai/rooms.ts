/** The rooms of each user; everybody has the free chat, which is number 1. */
import type { Account } from '../accounts'
import type { AiServer } from '../ai-server'
import { Answer } from '../stand-in'

interface Room {
  readonly id: number
  readonly user_id: number
  readonly CreatedAt: string
  readonly [member: string]: unknown
}

const TEMPLATES = [
  { id: 1, name: '翻译', description: '中英互译', tags: ['语言'], avatar_url: '' },
  { id: 2, name: '读书会', description: '一起读一本书', tags: ['学习'], avatar_url: '' },
]

export function addRoutes(server: AiServer): void {
  const rooms = server.kept<Room[]>('rooms', [])
  // The free chat is made afresh for each request and never stands in `rooms`. So `find` needs its
  // own case for it, and the routes that change or delete a room, which search the list alone,
  // answer 404 for number 1.
  const freeChat = ({ id }: Account) => ({
    id: 1,
    user_id: id,
    name: '随便聊聊',
    vendor: 'openai',
    model: 'gpt-4o',
  })
  const ofUser = ({ id }: Account) => rooms.filter(room => room.user_id === id)
  const find = (account: Account, id: string) =>
    id === '1' ? freeChat(account) : ofUser(account).find(room => room.id === Number(id))
  const missing = new Answer(404, { error: 'room not found' })
  const create = (account: Account, fields: object): Room => {
    // The 1 inside `Math.max` covers an empty list and keeps number 1 for the free chat: the first
    // room gets 2, and after rooms 2 and 5 comes 6. Numbers run through the rooms of all users
    // together.
    const id = 1 + Math.max(1, ...rooms.map(room => room.id))
    // The server's own fields come after the spread, so that neither a form nor a template's `id`
    // can replace them.
    const room = { ...fields, id, user_id: account.id, CreatedAt: new Date().toISOString() }
    rooms.push(room)
    return room
  }
  server.accounts.onRemoved(({ id }) => {
    // `filter` gives a separate list to walk through, so the splicing skips no room. `rooms`
    // itself is changed in place because the handlers all hold this same array.
    for (const room of rooms.filter(({ user_id }) => user_id === id)) rooms.splice(rooms.indexOf(room), 1)
  })

  server.onUser('GET', '/v2/rooms', account => ({ data: ofUser(account), suggests: TEMPLATES }))
  server.onUser('GET', '/v2/rooms/recent', account => ({ data: ofUser(account) }))
  server.onUser('GET', '/v1/rooms/:id', (account, { params }) => find(account, params.id) ?? missing)
  server.onUser('POST', '/v1/rooms', (account, { body }) => ({ id: create(account, roomFields(body)).id }))
  server.onUser('PUT', '/v1/rooms/:id', (account, { params, body }) => {
    const room = ofUser(account).find(({ id }) => id === Number(params.id))
    return room ? Object.assign(room, roomFields(body)) : missing
  })
  server.onUser('DELETE', '/v1/rooms/:id', (account, { params }) => {
    const room = ofUser(account).find(({ id }) => id === Number(params.id))
    if (room) rooms.splice(rooms.indexOf(room), 1)
    return room ? {} : missing
  })
  server.on('GET', '/v1/room-galleries', () => ({ data: TEMPLATES, tags: ['语言', '学习'] }))
  server.onUser('POST', '/v1/room-galleries/copy', (account, { body }) => {
    // "1,2" becomes [1, 2]. Numbers without a template are passed over, and the copies follow the
    // order of the templates, not that of the request.
    const ids = (body as { ids: string }).ids.split(',').map(Number)
    const chosen = TEMPLATES.filter(({ id }) => ids.includes(id))
    return {
      ids: chosen.map(template => create(account, { ...template, vendor: 'openai', model: 'gpt-4o' }).id),
    }
  })
}

/** Forms bring texts alone. */
function roomFields(body: unknown) {
  // The two numeric fields are taken out of the texts and turned into numbers. A missing or
  // unreadable one becomes 0 for `avatar_id` and 10 for `max_context`; a `max_context` of "0" also
  // becomes 10.
  const { avatar_id, max_context, ...texts } = body as Record<string, string>
  return { ...texts, avatar_id: Number(avatar_id) || 0, max_context: Number(max_context) || 10 }
}
