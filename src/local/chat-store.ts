/**
 * The AI chats on this device: rooms, conversations (histories) and their messages in "system.db". Every row belongs to
 * a user; null stands for whoever is not signed in.
 */
import { provided, SnowflakeIdGenerator } from '../base'
import { device, type SqlDatabase, type SqlStatement, type SqlValue } from '../platform'
import { ChatHistory, Message, Room } from './chat-records'
import { SystemDatabase } from './system-database'

export type UserId = number | null

/** One conversation of one user. */
export interface Conversation {
  readonly userId: UserId
  readonly chatHistoryId: string
}

/** What a read of the AI server's messages changes here. */
export interface MessageImport {
  /** Local messages that the server has, too: they take its id, what they lacked, and their place in its order. */
  readonly known: readonly (Pick<Message, 'serverId' | 'text' | 'status' | 'extra' | 'ts'> & {
    readonly id: number
  })[]
  /** In the order of the server; `refId` is the question's id on the server. */
  readonly added: readonly Message[]
  /** The ids of local messages that stand twice. */
  readonly removed: readonly number[]
}

/** Rooms made on this device show this icon. */
const ROOM_ICON = '57683,MaterialIcons'

export class ChatMessageRepository {
  static readonly create = (): ChatMessageRepository => new ChatMessageRepository(provided(SystemDatabase))
  readonly #database: SqlDatabase

  constructor(database: SqlDatabase) {
    this.#database = database
  }

  async rooms(userId: UserId): Promise<Room[]> {
    const sql = 'SELECT * FROM chat_room WHERE user_id IS ? ORDER BY priority DESC, last_active_time DESC'
    return (await this.#database.all(sql, [userId])).map(row => Room.fromJson(row))
  }

  async room(id: number): Promise<Room | undefined> {
    const [row] = await this.#database.all('SELECT * FROM chat_room WHERE id = ?', [id])
    return row && Room.fromJson(row)
  }

  async createRoom(
    room: Pick<Room, 'userId' | 'name' | 'model' | 'systemPrompt' | 'maxContext'>,
  ): Promise<Room> {
    const now = device().clock.now()
    const times = { created_at: now, last_active_time: now }
    const created: Room = {
      ...Room.fromJson({ id: 0, name: room.name, category: 'chat', icon_data: ROOM_ICON, ...times }),
      ...room,
    }
    const { lastInsertId } = await this.#run(insert('chat_room', Room.toJson({ ...created, id: null })))
    return { ...created, id: Number(lastInsertId) }
  }

  async updateRoom(room: Room): Promise<void> {
    if (room.id === null) throw new Error('room id is null')
    await this.#run(update('chat_room', Room.toJson(room), room.id))
  }

  /** The messages of signed-in users stay: they belong to a room on the server. */
  deleteRoom(id: number): Promise<void> {
    return this.#database.batch([
      { sql: 'DELETE FROM chat_room WHERE id = ?', values: [id] },
      { sql: 'DELETE FROM chat_message WHERE room_id = ? AND user_id IS NULL', values: [id] },
    ])
  }

  async updateRoomLastActiveTime(id: number): Promise<void> {
    await this.#run(update('chat_room', { last_active_time: device().clock.now() }, id))
  }

  async getChatHistory({ chatHistoryId, userId }: Conversation): Promise<ChatHistory | undefined> {
    const sql = 'SELECT * FROM chat_history WHERE id = ? AND user_id IS ?'
    const [row] = await this.#database.all(sql, [BigInt(chatHistoryId), userId])
    return row && ChatHistory.fromJson(row)
  }

  /** Without an id, a new one is made. */
  async createChatHistory(
    history: Pick<ChatHistory, 'userId' | 'roomId' | 'title' | 'model' | 'lastMessage'>,
    id = String(SnowflakeIdGenerator.instance.nextId()),
  ): Promise<ChatHistory> {
    const now = device().clock.now()
    const created: ChatHistory = { ...history, id, createdAt: now, updatedAt: now }
    await this.#run(insert('chat_history', ChatHistory.toJson(created)))
    return created
  }

  /** The messages stay. */
  async deleteChatHistory(id: string): Promise<void> {
    await this.#database.run('DELETE FROM chat_history WHERE id = ?', [BigInt(id)])
  }

  /** The conversations, the last changed one first; with a keyword, those in which a message contains it. */
  async recentChatHistories(
    userId: UserId,
    { count, offset = 0, keyword = '' }: { count: number; offset?: number; keyword?: string | undefined },
  ): Promise<ChatHistory[]> {
    const search = `AND id IN (SELECT chat_history_id FROM chat_message WHERE user_id IS ? AND text LIKE ? ESCAPE '\\')`
    // In a search "%" and "_" are letters like any other.
    const values = keyword === '' ? [] : [userId, `%${keyword.replace(/[\\%_]/g, '\\$&')}%`]
    const rows = await this.#database.all(
      `SELECT * FROM chat_history WHERE room_id IS NOT NULL AND user_id IS ? ${keyword === '' ? '' : search}
       ORDER BY updated_at DESC, id DESC LIMIT ? OFFSET ?`,
      [userId, ...values, count, offset],
    )
    return rows.map(row => ChatHistory.fromJson(row))
  }

  /** The newest messages, the oldest of them first. */
  async getRecentMessages(conversation: Conversation, count = 300): Promise<Message[]> {
    const sql = `SELECT * FROM chat_message WHERE ${IN_CONVERSATION} ORDER BY ts DESC, id DESC LIMIT ?`
    const rows = await this.#database.all(sql, [...placeOf(conversation), count])
    return rows.reverse().map(row => Message.fromJson(row))
  }

  async getLastMessage(conversation: Conversation): Promise<Message | undefined> {
    return (await this.getRecentMessages(conversation, 1)).at(0)
  }

  async getMessage(id: number): Promise<Message | undefined> {
    const [row] = await this.#database.all('SELECT * FROM chat_message WHERE id = ?', [id])
    return row && Message.fromJson(row)
  }

  /** Gives the message with its id. */
  async sendMessage<M extends Message>(message: M): Promise<M & { readonly id: number }> {
    const row = Message.toJson({ ...message, id: null })
    const { lastInsertId } = await this.#run(insert('chat_message', row))
    return { ...message, id: Number(lastInsertId) }
  }

  async updateMessage(message: Message): Promise<void> {
    await this.#run(updateOfMessage(message))
  }

  /** The end of an answer in one step: it and its question are stored, and the conversation shows its last words. */
  async finishAnswer(question: Message, answer: Message): Promise<void> {
    await this.#database.batch([
      updateOfMessage(question),
      updateOfMessage(answer),
      {
        sql: 'UPDATE chat_history SET last_message = ?, updated_at = ? WHERE id = ?',
        values: [answer.text, device().clock.now(), BigInt(answer.chatHistoryId ?? 0)],
      },
    ])
  }

  /** The end of a question without an answer: what there was of one goes. */
  async failQuestion(question: Message): Promise<void> {
    await this.#database.batch([
      updateOfMessage(question),
      {
        sql: `DELETE FROM chat_message WHERE ${IN_CONVERSATION} AND ref_id = ? AND role = 'receiver'`,
        values: [
          ...placeOf({ chatHistoryId: question.chatHistoryId ?? '0', userId: question.userId }),
          question.id,
        ],
      },
    ])
  }

  /**
   * Puts an end to questions that nobody answers any more, as after a sudden end of the application: one whose answer
   * has text is answered, any other has failed. `answering` are the questions that are being answered now. Answers
   * that were cut off take the note; gives whether there were any.
   */
  async fixMessageStatus(
    conversation: Conversation,
    answering: Iterable<number>,
    note: string,
  ): Promise<boolean> {
    const busy = [...answering]
    const places = busy.map(() => '?').join(',')
    const values = [...placeOf(conversation), ...busy]
    const hasText = `EXISTS (SELECT 1 FROM chat_message AS answer WHERE answer.ref_id = chat_message.id
      AND answer.chat_history_id = chat_message.chat_history_id AND answer.role = 'receiver'
      AND trim(answer.text, char(9, 10, 13, 32)) <> '')`
    const isLeft = `${IN_CONVERSATION} AND status = 0 AND id NOT IN (${places})`
    const left = await this.#database.all(
      `SELECT ${hasText} AS has_text FROM chat_message WHERE ${isLeft}`,
      values,
    )
    if (left.length === 0) return false
    await this.#database.batch([
      {
        sql: `UPDATE chat_message
          SET extra = json_set(CASE WHEN json_valid(extra) THEN extra ELSE '{}' END, '$.info', ?)
          WHERE role = 'receiver' AND ref_id IN (SELECT id FROM chat_message WHERE ${isLeft})`,
        values: [note, ...values],
      },
      {
        sql: `UPDATE chat_message SET status = CASE WHEN ${hasText} THEN 1 ELSE 2 END
          WHERE ${isLeft}`,
        values,
      },
      {
        sql: `DELETE FROM chat_message WHERE ${IN_CONVERSATION} AND role = 'receiver' AND type = 'text'
          AND trim(text, char(9, 10, 13, 32)) = '' AND ref_id NOT IN (${places})`,
        values,
      },
    ])
    return left.some(({ has_text }) => Boolean(has_text))
  }

  /**
   * The local messages that could be among these of the server: those with their ids, and those without any id that
   * stand behind all older ones of the server.
   */
  async possibleTwins(conversation: Conversation, serverIds: readonly number[]): Promise<Message[]> {
    const places = serverIds.map(() => '?').join(',')
    const place = placeOf(conversation)
    const rows = await this.#database.all(
      `SELECT * FROM chat_message WHERE ${IN_CONVERSATION} AND type = 'text'
       AND (server_id IN (${places}) OR server_id IS NULL AND ts >= IFNULL(
         (SELECT max(ts) FROM chat_message WHERE ${IN_CONVERSATION} AND server_id < ?), 0))
       ORDER BY ts, id`,
      [...place, ...serverIds, ...place, Math.min(...serverIds)],
    )
    return rows.map(row => Message.fromJson(row))
  }

  /** Lists show the conversation with its last words, wherever they were said. */
  async importMessages(conversation: Conversation, { known, added, removed }: MessageImport): Promise<void> {
    const place = placeOf(conversation)
    const columns = ({ serverId, text, status, extra, ts }: MessageImport['known'][number]) => ({
      server_id: serverId,
      text,
      status,
      extra,
      ts,
    })
    await this.#database.batch([
      ...known.map(message => update('chat_message', columns(message), message.id)),
      ...added.flatMap(message => [
        insert('chat_message', Message.toJson({ ...message, id: null, refId: null })),
        linkToQuestion(message),
      ]),
      ...removed.map(id => ({ sql: 'DELETE FROM chat_message WHERE id = ?', values: [id] })),
      {
        sql: `UPDATE chat_history SET last_message = said.text, updated_at = max(updated_at, said.ts)
          FROM (SELECT text, ts FROM chat_message WHERE ${IN_CONVERSATION} AND type = 'text' AND status = 1
            ORDER BY ts DESC, id DESC LIMIT 1) AS said
          WHERE id = ? AND user_id IS ?`,
        values: [...place, ...place],
      },
    ])
  }

  #run({ sql, values }: SqlStatement) {
    return this.#database.run(sql, values)
  }
}

const IN_CONVERSATION = 'chat_history_id = ? AND user_id IS ?'
const placeOf = ({ chatHistoryId, userId }: Conversation): SqlValue[] => [BigInt(chatHistoryId), userId]

/** The question may have been added just before, so that only the database knows its id. */
function linkToQuestion({ serverId, refId, chatHistoryId, userId }: Message): SqlStatement {
  return {
    sql: `UPDATE chat_message SET ref_id = (SELECT id FROM chat_message WHERE ${IN_CONVERSATION} AND server_id = ?)
      WHERE ${IN_CONVERSATION} AND server_id = ?`,
    values: [
      ...placeOf({ chatHistoryId: chatHistoryId ?? '0', userId }),
      refId,
      ...placeOf({ chatHistoryId: chatHistoryId ?? '0', userId }),
      serverId,
    ],
  }
}

function updateOfMessage(message: Message): SqlStatement {
  if (message.id === null) throw new Error('message id is null')
  return update('chat_message', Message.toJson(message), message.id)
}

type Row = Readonly<Record<string, unknown>>

function insert(table: string, row: Row): SqlStatement {
  const columns = Object.keys(row)
  const places = columns.map(() => '?')
  return {
    sql: `INSERT INTO ${table} (${columns}) VALUES (${places})`,
    values: Object.values(row) as SqlValue[],
  }
}

function update(table: string, { id: _id, ...row }: Row, id: number): SqlStatement {
  const columns = Object.keys(row).map(column => `${column} = ?`)
  return {
    sql: `UPDATE ${table} SET ${columns} WHERE id = ?`,
    values: [...(Object.values(row) as SqlValue[]), id],
  }
}
