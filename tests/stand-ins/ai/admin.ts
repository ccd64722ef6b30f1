/** The console's side of the AI server. Its own check lets nobody but the administrator reach these routes. */
import { type Account, isValid, restOf } from '../accounts'
import type { AiServer } from '../ai-server'
import { Answer, type Request } from '../stand-in'
import type { KeptMessage } from './chat'
import { type GroupMessage, showGroupMessage } from './groups'

export interface KeptChannel {
  readonly id: number
  readonly name: string
  readonly type: string
  readonly server: string | null
  readonly secret: string | null
  readonly meta: object | null
}

/**
 * Members beyond the named ones are kept and given back as they came, since the routes store the
 * whole body.
 */
export interface KeptModel {
  readonly model_id: string
  readonly name: string
  readonly status: number
  readonly meta: object | null
  readonly providers: readonly object[] | null
  readonly [member: string]: unknown
}

export interface KeptPayment {
  readonly id: number
  readonly user_id: number
  readonly payment_id: string
  readonly quantity: number
  readonly retail_price: number
  readonly environment: string
  readonly purchase_at: string
  readonly source: string | null
}

const CHANNEL_TYPES = [
  { name: 'openai', display: 'OpenAI 兼容', dynamic: true },
  { name: 'deepseek', display: 'DeepSeek', dynamic: true },
  { name: 'builtin', display: '内置通道', dynamic: false },
]

const DAY = 86_400_000

/**
 * The handlers share the lists fetched here and change them in place by `push`, `splice` or index.
 * Assigning a new array would cut the other handlers off from the change. Messages, rooms and
 * payments are only read here.
 */
export function addRoutes(server: AiServer): void {
  const channels = server.kept<KeptChannel[]>('admin-channels', [])
  const models = server.kept<KeptModel[]>('admin-models', [])
  const payments = server.kept<KeptPayment[]>('admin-payments', [])
  const messages = server.kept<KeptMessage[]>('chat-messages', [])
  const groupMessages = server.kept<GroupMessage[]>('group-messages', [])
  const rooms = server.kept<{ id: number; user_id: number; name: string }[]>('rooms', [])
  const missing = new Answer(404, { error: '记录不存在' })

  server.on('GET', '/v1/admin/channel-types', () => ({ data: CHANNEL_TYPES }))
  server.on('GET', '/v1/admin/channels', () => ({ data: channels }))
  server.on('GET', '/v1/admin/channels/:id', ({ params }) => {
    const data = channels.find(channel => channel.id === Number(params.id))
    return data ? { data } : missing
  })
  server.on('POST', '/v1/admin/channels', ({ body }) => {
    // One above the highest id, so gaps stay open: 1, 2 and 5 are followed by 6. The 0 makes the
    // first channel of an empty list number 1.
    const id = 1 + Math.max(0, ...channels.map(channel => channel.id))
    channels.push({ id, ...channelOf(body) })
    return { id }
  })
  server.on('PUT', '/v1/admin/channels/:id', ({ params, body }) => {
    const index = channels.findIndex(channel => channel.id === Number(params.id))
    if (index < 0) return missing
    // The whole entry is replaced except for its id, so a field that the body leaves out is lost
    // and doesn't keep its old value.
    channels[index] = { id: channels[index]!.id, ...channelOf(body) }
    return {}
  })
  server.on('DELETE', '/v1/admin/channels/:id', ({ params }) => {
    const index = channels.findIndex(channel => channel.id === Number(params.id))
    if (index < 0) return missing
    channels.splice(index, 1)
    return {}
  })

  // Last added first. The copy is needed because `reverse` would turn the kept list itself around.
  server.on('GET', '/v1/admin/models', () => ({ data: [...models].reverse() }))
  server.on('GET', '/v1/admin/models/:id', ({ params }) => {
    const data = models.find(model => model.model_id === params.id)
    return data ? { data } : missing
  })
  server.on('POST', '/v1/admin/models', ({ body }) => {
    const model = body as KeptModel
    // The id is the key for reading, changing and deleting, so a second model with the same one is
    // refused before its other fields are looked at.
    if (models.some(({ model_id }) => model_id === model.model_id))
      return new Answer(400, { error: '模型 ID 已存在' })
    const fault = faultOf(model)
    if (fault) return fault
    models.push(model)
    return {}
  })
  server.on('PUT', '/v1/admin/models/:id', ({ params, body }) => {
    const index = models.findIndex(model => model.model_id === params.id)
    if (index < 0) return missing
    const fault = faultOf(body as KeptModel)
    if (fault) return fault
    // `model_id` comes after the spread, so the id in the address wins and a change can't rename a
    // model.
    models[index] = { ...(body as KeptModel), model_id: params.id! }
    return {}
  })
  server.on('DELETE', '/v1/admin/models/:id', ({ params }) => {
    const index = models.findIndex(model => model.model_id === params.id)
    if (index < 0) return missing
    models.splice(index, 1)
    return {}
  })
  server.on('POST', '/v1/admin/settings/reload', () => ({}))

  server.on('GET', '/v1/admin/users', request =>
    page(request, server.accounts.all.map(userOf), user => `${user.realname} ${user.email} ${user.phone}`),
  )
  // A missing or non-numeric id becomes NaN, which equals no account id, so the caller answers
  // with `missing`.
  const find = (id: string | undefined) => server.accounts.all.find(account => account.id === Number(id))
  server.on('GET', '/v1/admin/users/:id', ({ params }) => {
    const account = find(params.id)
    return account ? { data: userOf(account) } : missing
  })
  server.on('GET', '/v1/admin/quotas/users/:id', ({ params }) => {
    const account = find(params.id)
    if (!account) return missing
    // Expired packages are listed and marked, but the total leaves them out: with 300 left in a
    // valid one and 200 in an expired one, it is 300.
    const details = account.credits.map(entry => ({
      ...entry,
      user_id: account.id,
      expired: !isValid(entry),
    }))
    return { total: restOf(account), details }
  })
  server.on('POST', '/v1/admin/quotas/assign', ({ body }) => {
    const { user_id, quota, valid_period, note } = body as Record<string, unknown>
    const account = find(String(user_id))
    if (!account) return missing
    // `Number.isInteger` also refuses numbers sent as strings, such as "10". The period is handed
    // to `grant` as hours, so 48 ends two days from now.
    if (!Number.isInteger(quota) || Number(quota) < 1 || !Number.isInteger(valid_period))
      return new Answer(400, { error: '参数错误' })
    server.accounts.grant(account, Number(quota), String(note), Number(valid_period))
    return {}
  })

  server.on('GET', '/v1/admin/payments/histories', request =>
    page(request, payments, payment => `${payment.user_id} ${payment.payment_id}`),
  )
  server.on('GET', '/v1/admin/payments/historiesbyday', ({ query }) => {
    const days = new Map<string, { order_count: number; total_amount: number }>()
    for (const { purchase_at, retail_price } of payments) {
      // A third of a day is eight hours, so days are counted at UTC+8: a purchase at 15:30 UTC
      // belongs to the same day, one at 16:30 UTC to the next.
      const day = new Date(Date.parse(purchase_at) + DAY / 3).toISOString().slice(0, 10)
      // Dates written year first sort as text in the order of time. Both ends of the range are
      // included.
      if (day < query.get('start_date')! || day > query.get('end_date')!) continue
      const { order_count, total_amount } = days.get(day) ?? { order_count: 0, total_amount: 0 }
      days.set(day, { order_count: order_count + 1, total_amount: total_amount + retail_price })
    }
    // Days stand in the order in which the payments first reach them, and a day without payments
    // is left out. Two payments of 500 and 700 on one day give a count of 2 and an amount of 1200.
    return { data: [...days].map(([day, figures]) => ({ day, ...figures })) }
  })

  // Room 1 isn't stored but made up for whichever user is asked for, so the list has at least one
  // entry even for an unknown id.
  const roomsOf = (userId: string | undefined) => [
    { id: 1, user_id: Number(userId), name: '随便聊聊', room_type: 1 },
    ...rooms.filter(room => room.user_id === Number(userId)),
  ]
  server.on('GET', '/v1/admin/messages/:user/rooms', ({ params }) => ({ data: roomsOf(params.user) }))
  server.on('GET', '/v1/admin/messages/:user/rooms/:room', ({ params }) => {
    // Searching only that user's rooms makes a room of somebody else count as missing.
    const data = roomsOf(params.user).find(room => room.id === Number(params.room))
    return data ? { data } : missing
  })
  // `filter` makes a new array, so reversing it leaves the kept messages in order. An unknown room
  // gives an empty list here, not an error.
  server.on('GET', '/v1/admin/messages/:user/rooms/:room/messages', ({ params }) => ({
    data: messages
      .filter(({ user_id, room_id }) => user_id === Number(params.user) && room_id === Number(params.room))
      .reverse(),
  }))
  server.on('GET', '/v1/admin/messages/:user/rooms/:room/group-messages', ({ params }) => {
    // The room has to belong to the user, because the messages below are matched by group id
    // alone.
    const group = roomsOf(params.user).find(room => room.id === Number(params.room))
    const data = groupMessages.filter(({ group_id }) => group_id === group?.id).map(showGroupMessage)
    return group ? { data: data.reverse() } : missing
  })
  server.on('GET', '/v1/admin/recent-messages', request =>
    page(request, [...messages].reverse(), message => message.message),
  )
}

/**
 * Picks the five fields by name, so an id or anything else in the body can't get into the kept
 * entry.
 */
function channelOf(body: unknown): Omit<KeptChannel, 'id'> {
  const { name, type, server, secret, meta } = body as KeptChannel
  return { name, type, server, secret, meta }
}

/**
 * Refuses an empty name, a status other than 1 or 2, and a missing or empty list of providers.
 * Creating and changing a model both pass through here before anything is stored.
 */
function faultOf({ name, status, providers }: KeptModel): Answer | undefined {
  const isComplete = name && [1, 2].includes(status) && providers && providers.length > 0
  return isComplete ? undefined : new Answer(400, { error: '参数错误' })
}

/**
 * Accounts have a single name, so its form decides the field: with an "@" it is the mail address,
 * with digits alone the telephone number, otherwise neither. A number bound later goes first. The
 * creation time is made up from the id at each call: user 101 appears to have joined 101 days ago,
 * so higher ids look newer.
 */
const userOf = ({ id, name, phone }: Account) => ({
  id,
  realname: id === 1 ? '管理员' : '',
  email: name.includes('@') ? name : '',
  phone: phone ?? (/^\d+$/.test(name) ? name : ''),
  user_type: id === 1 ? 'internal' : 'normal',
  status: 'active',
  CreatedAt: new Date(Date.now() - id * DAY).toISOString(),
})

/** One page of those entries whose text holds the keyword. */
function page<T>({ query }: Request, entries: readonly T[], text: (entry: T) => string) {
  const [number, size] = [Number(query.get('page') ?? 1), Number(query.get('per_page') ?? 20)]
  // Without a keyword the empty string is searched for, which each text contains. Upper and lower
  // case count as different.
  const found = entries.filter(entry => text(entry).includes(query.get('keyword') ?? ''))
  // `total` counts the matches before the cut. With 45 matches and 20 to a page, `last_page` is 3
  // and page 3 holds the last 5. No matches still give one page, and a page past the end is empty.
  return {
    page: number,
    per_page: size,
    total: found.length,
    last_page: Math.max(1, Math.ceil(found.length / size)),
    data: found.slice((number - 1) * size, number * size),
  }
}
