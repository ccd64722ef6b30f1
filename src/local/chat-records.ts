/** The rows of the AI chats in "system.db": rooms, messages and histories. */
import { decodeJson, encodeJson, type Field, field, humanTime, type RecordOf, recordType } from '../base'

/** The sides of a message: the model, the system and notices; the user. */
export type Role = 'receiver' | 'sender'

const MESSAGE_TYPES = [
  'text',
  'image',
  'file',
  'audio',
  'video',
  'location',
  'command',
  'system',
  'timeline',
  'contextBreak',
  'hide',
  'initMessage',
] as const
export type MessageType = (typeof MESSAGE_TYPES)[number]

/** An unknown name gives "text". */
export function getTypeFromText(text: string): MessageType {
  return MESSAGE_TYPES.find(type => type === text) ?? 'text'
}

const messageType = field.kind<MessageType>((reader, key) => getTypeFromText(reader.text(key)))
const messageRole = field.kind<Role>((reader, key) =>
  ['sender', 'user'].includes(reader.text(key)) ? 'sender' : 'receiver',
)
/** A list of texts, kept as JSON text. */
const textsAsJson = field.kind<readonly string[]>(
  (reader, key) => (decodeJson(reader.text(key)) as unknown[]).map(String),
  encodeJson,
)

export const Room = recordType('Room', {
  /** Null for a room that is still to be inserted. */
  id: field.integer('id') as Field<number | null>,
  userId: field.integer('user_id', null),
  name: field.text('name'),
  /** "system" for the default room, "chat" for those of the user. */
  category: field.text('category', ''),
  /** Vendor and name: "openai:gpt-4o". */
  model: field.text('model', ''),
  priority: field.integer('priority', 0),
  iconData: field.text('icon_data', null),
  color: field.text('color', null),
  description: field.text('description', null),
  systemPrompt: field.text('system_prompt', null),
  initMessage: field.text('init_message', null),
  maxContext: field.integer('max_context', 10),
  createdAt: field.integer('created_at', 0),
  lastActiveTime: field.integer('last_active_time', 0),
  // Rooms of the server are shown as rooms too; these have no column.
  avatarId: field.readOnly(field.integer('avatar_id', null)),
  avatarUrl: field.readOnly(field.text('avatar_url', null)),
  roomType: field.readOnly(field.integer('room_type', null)),
  maxTokens: field.readOnly(field.integer('max_tokens', null)),
})
export type Room = RecordOf<typeof Room>

/** A model's text in its parts: "openai:gpt-4o". Home models, "v2@…", and bare names have no vendor. */
export interface ModelText {
  readonly vendor: string
  readonly name: string
}

export function splitModel(text: string): ModelText {
  const colon = text.startsWith('v2@') ? -1 : text.indexOf(':')
  return { vendor: text.slice(0, Math.max(colon, 0)), name: text.slice(colon + 1) }
}

export function joinModel({ vendor, name }: ModelText): string {
  return vendor === '' || name.startsWith('v2@') ? name : `${vendor}:${name}`
}

export const modelCategory = ({ model }: Pick<Room, 'model'>): string => splitModel(model).vendor || 'openai'
export const modelName = ({ model }: Pick<Room, 'model'>): string => splitModel(model).name

export const Message = recordType('Message', {
  /** Null for a message that is still to be inserted. */
  id: field.integer('id') as Field<number | null>,
  userId: field.integer('user_id', null),
  chatHistoryId: field.longId('chat_history_id', null),
  role: messageRole('role'),
  text: field.text('text'),
  type: messageType('type'),
  /** A JSON object of further attributes. */
  extra: field.text('extra', null),
  model: field.text('model', null),
  /** "me" for typed messages. */
  user: field.text('user', null),
  ts: field.integer('ts', null),
  roomId: field.integer('room_id', null),
  /** The question that it answers. */
  refId: field.integer('ref_id', null),
  serverId: field.integer('server_id', null),
  /** 0 being sent, 1 done, 2 failed. */
  status: field.integer('status', 1),
  tokenConsumed: field.integer('token_consumed', null),
  quotaConsumed: field.integer('quota_consumed', null),
  images: textsAsJson('images', null),
  /** JSON that describes an attached file. */
  file: field.text('file', null),
  /** Options chosen for the question, such as "search". */
  flags: textsAsJson('flags', null),
})
export type Message = RecordOf<typeof Message>

type Extra = Readonly<Record<string, unknown>>

export function decodeExtra({ extra }: Pick<Message, 'extra'>): Extra | undefined {
  return extra === null ? undefined : (decodeJson(extra) as Extra)
}

/** The message with one more text in the list "states" of its extra attributes. */
export function pushExtra<M extends Pick<Message, 'extra'>>(message: M, text: string): M {
  const states = (decodeExtra(message)?.states ?? []) as readonly unknown[]
  return updateExtra(message, { states: [...states, text] })
}

/** The message with the given extra attributes in addition to, or in the place of, its own. */
export function updateExtra<M extends Pick<Message, 'extra'>>(message: M, extra: Extra): M {
  return { ...message, extra: encodeJson({ ...decodeExtra(message), ...extra }) }
}

export function friendlyTime({ ts }: Pick<Message, 'ts'>): string {
  return humanTime(ts ?? undefined)
}

export const ChatHistory = recordType('ChatHistory', {
  id: field.longId('id', null),
  userId: field.integer('user_id', null),
  roomId: field.integer('room_id', null),
  title: field.text('title', null),
  model: field.text('model', null),
  lastMessage: field.text('last_message', null),
  createdAt: field.integer('created_at'),
  updatedAt: field.integer('updated_at'),
})
export type ChatHistory = RecordOf<typeof ChatHistory>

/** How a message is shown. */
export const MessageState = recordType('MessageState', {
  showTranslate: field.truth('showTranslate', false),
  translateText: field.text('translateText', null),
  showMarkdown: field.truth('showMarkdown', true),
})
export type MessageState = RecordOf<typeof MessageState>
