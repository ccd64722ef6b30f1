/** Group chats: rooms in which each member answers a question in its own time, and is paid for. */
import type { Account } from '../accounts'
import type { AiServer } from '../ai-server'
import { Answer } from '../stand-in'
import { PRICE } from './chat'

/**
 * A member that is taken out stays in the list with status 2. Its id is therefore not given to a
 * newcomer, and older answers still find their member.
 */
interface Member {
  readonly id: number
  readonly model_id: string
  readonly model_name: string
  /** 2 for those that were taken out. */
  readonly status: 1 | 2
}

/**
 * Lies in the same kept list as the user's other rooms; room_type tells it apart.
 */
interface Group {
  readonly id: number
  readonly user_id: number
  readonly room_type: 4
  name: string
  avatar_url: string | null
  group_members: Member[]
}

/**
 * Nothing in it changes after it is kept. Whether an answer is still being written is worked out
 * from ready_at on every read.
 */
export interface GroupMessage {
  readonly id: number
  readonly group_id: number
  readonly message: string
  readonly role: 1 | 2
  readonly type: string
  readonly pid: number
  readonly member_id: number
  /** None for questions. */
  readonly model: string | null
  readonly CreatedAt: string
  /** From then on it is there. */
  readonly ready_at: number
}

/**
 * The members are the whole list as it shall be: those with an id stay, those with null are new,
 * and those not named are taken out.
 */
interface GroupForm {
  readonly name: string
  readonly avatar_url: string | null
  readonly members: readonly { id: number | null; model_id: string; model_name: string }[]
}

/** Until an answer is ready, there is nothing of it but its place. */
export function showGroupMessage({ ready_at, message, ...rest }: GroupMessage) {
  // No timer is needed, as the clock decides on each read. Questions have ready_at 0 and are ready
  // at once.
  const isReady = Date.now() >= ready_at
  // ready_at is left out of what is sent, and status takes its place.
  return { ...rest, message: isReady ? message : '', status: isReady ? 1 : 0, UpdatedAt: rest.CreatedAt }
}

export function addRoutes(server: AiServer): void {
  // A group is one of the user's rooms, too.
  const rooms = server.kept<Group[]>('rooms', [])
  const messages = server.kept<GroupMessage[]>('group-messages', [])
  /** How long the first member takes for an answer, the second, and so on. */
  const speeds = server.kept<number[]>('group-speeds', [1500, 4000, 8000])
  const missing = new Answer(404, { error: 'group not found' })
  // A room of another user, or one that isn't a group, counts as not found.
  const find = ({ id }: Account, groupId = '') =>
    rooms.find(room => room.id === Number(groupId) && room.user_id === id && room.room_type === 4)
  // One more than the highest id. The 1 serves an empty list and makes the first id 2.
  const nextId = (list: readonly { readonly id: number }[]) => 1 + Math.max(1, ...list.map(({ id }) => id))

  // Looks through the members of all rooms, so member ids are unique across groups. Rooms that
  // aren't groups may have no members, hence the empty list.
  const memberId = () => nextId(rooms.flatMap(({ group_members }) => group_members ?? []))
  // Brings the members in line with a form, both for a new group and for a changed one. The group
  // must already be in rooms, because memberId finds the highest id there.
  const join = (group: Group, { members }: GroupForm) => {
    const staying = new Set(members.map(({ id }) => id))
    // Every member is marked anew, so one that was taken out comes back if the form names its id
    // again.
    group.group_members = group.group_members.map(member => ({
      ...member,
      status: staying.has(member.id) ? 1 : 2,
    }))
    for (const { id, model_id, model_name } of members) {
      // Each newcomer is pushed before the next id is asked for. On a server without members, two
      // newcomers get 2 and 3; with ids taken beforehand, both would get 2.
      if (id === null) group.group_members.push({ id: memberId(), model_id, model_name, status: 1 })
    }
  }
  // The defaults describe a question in plain text that is ready at once. The given fields come
  // last and replace them.
  const keep = (groupId: number, message: Partial<GroupMessage>): GroupMessage => {
    const kept = {
      id: nextId(messages),
      group_id: groupId,
      message: '',
      role: 1 as const,
      type: 'text',
      pid: 0,
      member_id: 0,
      model: null,
      CreatedAt: new Date().toISOString(),
      ready_at: 0,
      ...message,
    }
    messages.push(kept)
    return kept
  }
  const forget = (isGone: (message: GroupMessage) => boolean) => {
    // Walks over the filtered copy, since removing from the list that is being walked would skip
    // entries. The list itself is changed in place because the other routes hold the same array.
    // If nothing matches, nothing happens.
    for (const message of messages.filter(isGone)) messages.splice(messages.indexOf(message), 1)
    return {}
  }

  server.onUser('POST', '/v1/group-chat', (account, { body }) => {
    const form = body as GroupForm
    const group: Group = {
      id: nextId(rooms),
      user_id: account.id,
      room_type: 4,
      name: form.name,
      avatar_url: null,
      group_members: [],
    }
    // Must come before join, which reads the ids of members from rooms.
    rooms.push(group)
    join(group, form)
    return { group_id: group.id }
  })
  const path = '/v1/group-chat/:id'
  server.onUser('GET', path, (account, { params }) => {
    const group = find(account, params.id)
    return group ? { group, members: group.group_members } : missing
  })
  server.onUser('PUT', path, (account, { params, body }) => {
    const group = find(account, params.id)
    if (!group) return missing
    const form = body as GroupForm
    Object.assign(group, { name: form.name, avatar_url: form.avatar_url })
    join(group, form)
    return {}
  })
  server.onUser('GET', `${path}/messages`, (account, { params }) => {
    const group = find(account, params.id)
    if (!group) return missing
    const data = messages.filter(({ group_id }) => group_id === group.id).map(showGroupMessage)
    // Reversed before it is cut, so a long talk shows its newest 100 messages.
    return { start_id: 0, last_id: 0, per_page: 100, data: data.reverse().slice(0, 100) }
  })
  server.onUser('GET', `${path}/chat-messages`, (_account, { query }) => {
    // Without ids the empty text becomes [0], which matches nothing, because ids from nextId start
    // at 2.
    const ids = (query.get('message_ids') ?? '').split(',').map(Number)
    return { data: messages.filter(({ id }) => ids.includes(id)).map(showGroupMessage) }
  })
  server.onUser('POST', `${path}/chat`, (account, { params, body }) => {
    const group = find(account, params.id)
    if (!group) return missing
    const { message, member_ids } = body as { message: string; member_ids: number[] }
    // Ids that don't belong to this group are dropped here, and so are neither charged nor
    // answered.
    const members = group.group_members.filter(({ id }) => member_ids.includes(id))
    // Each member that answers costs the price: three members take 30. This comes before anything
    // is kept, so a refusal leaves no question behind.
    if (!server.accounts.charge(account, PRICE * members.length, `群聊：${message}`))
      return new Answer(402, { error: '余额不足' })
    const question = keep(group.id, { message })
    // Every answer is kept at once with its full text, and ready_at hides it until its time. With
    // the default speeds the first three are ready after 1.5, 4 and 8 seconds, and a fourth after
    // one second.
    const tasks = members.map((member, index) => {
      const answer = keep(group.id, {
        message: `${member.model_name}：关于「${message}」，我的看法是……`,
        role: 2,
        pid: question.id,
        member_id: member.id,
        model: member.model_id,
        ready_at: Date.now() + (speeds[index] ?? 1000),
      })
      return { member_id: member.id, task_id: `task-${answer.id}`, answer_id: answer.id }
    })
    return { question_id: question.id, tasks }
  })
  server.onUser('POST', `${path}/chat-system`, (account, { params, body }) => {
    const group = find(account, params.id)
    if (!group) return missing
    const { message_type: type, message } = body as Record<string, string>
    // Kept with the defaults for role and ready_at, so it is shown whole at once and nothing is
    // charged.
    return { data: showGroupMessage(keep(group.id, { type, message })) }
  })
  server.onUser('DELETE', `${path}/chat/:message`, (_account, { params }) =>
    forget(({ id }) => id === Number(params.message)),
  )
  server.onUser('DELETE', `${path}/all-chat`, (_account, { params }) =>
    forget(({ group_id }) => group_id === Number(params.id)),
  )
}
