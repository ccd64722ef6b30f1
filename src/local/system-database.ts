/** "system.db": settings, the expiring cache, the AI chats and drawings. Its tables, and how older files grow. */
import { logger } from '../base'
import {
  device,
  type SqlDatabase,
  type SqlResult,
  type SqlRow,
  type SqlStatement,
  type SqlValue,
} from '../platform'

export const SYSTEM_DATABASE = 'system.db'
const SYSTEM_DATABASE_VERSION = 28

/**
 * The file as the whole application shares it: `provided(SystemDatabase)`. Its first use opens it, so that no screen
 * waits for SQLite that asks it nothing.
 */
export class SystemDatabase implements SqlDatabase {
  static readonly create = (): SystemDatabase => new SystemDatabase()
  readonly path = SYSTEM_DATABASE
  #opening: Promise<SqlDatabase> | undefined

  /** A failed opening is tried again by the next call. */
  open(): Promise<SqlDatabase> {
    this.#opening ??= openSystemDatabase().catch(error => {
      this.#opening = undefined
      throw error
    })
    return this.#opening
  }

  async run(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return (await this.open()).run(sql, values)
  }

  async erase(sql: string, values?: readonly SqlValue[]): Promise<SqlResult> {
    return (await this.open()).erase(sql, values)
  }

  async all(sql: string, values?: readonly SqlValue[]): Promise<SqlRow[]> {
    return (await this.open()).all(sql, values)
  }

  async batch(statements: readonly SqlStatement[]): Promise<void> {
    return (await this.open()).batch(statements)
  }

  /** Deletes all rows of a user who will not come back; those without a user stay. */
  async eraseUser(userId: number): Promise<void> {
    for (const table of USER_TABLES) await this.erase(`DELETE FROM ${table} WHERE user_id = ?`, [userId])
  }

  /** Gives the user those conversations of nobody in which the AI server has answered: it answers users alone. */
  async claimAnswered(userId: number): Promise<void> {
    const answered =
      'SELECT chat_history_id FROM chat_message WHERE user_id IS NULL AND server_id IS NOT NULL'
    const claim = (table: string, id: string) => ({
      sql: `UPDATE ${table} SET user_id = ? WHERE user_id IS NULL AND ${id} IN (${answered})`,
      values: [userId],
    })
    await this.batch([claim('chat_history', 'id'), claim('chat_message', 'chat_history_id')])
  }

  async close(): Promise<void> {
    const opened = await this.#opening
    this.#opening = undefined
    await opened?.close()
  }
}

const USER_TABLES = ['chat_message', 'chat_history', 'chat_room', 'creative_island_history']

/** Opens the file, making or upgrading its tables first. */
export async function openSystemDatabase(): Promise<SqlDatabase> {
  const database = await device().openDatabase(SYSTEM_DATABASE)
  const isPresent = await prepareTables(database)
  await rewriteOnce(database)
  // Nobody waits for it: later statements come after it anyway.
  if (isPresent) {
    database
      .batch(INDEXES.map(sql => ({ sql })))
      .catch(error => logger.error('The messages have no index', error))
  }
  logger.info(`Database storage path: ${database.path}`)
  return database
}

/**
 * Brings the tables to the present version in one transaction: it is reached whole, which it tells, or the file stays
 * as it was.
 */
export async function prepareTables(database: SqlDatabase): Promise<boolean> {
  const [row] = await database.all('PRAGMA user_version')
  const version = Number(row.user_version)
  if (version === SYSTEM_DATABASE_VERSION) return true
  const mark = { sql: `PRAGMA user_version = ${SYSTEM_DATABASE_VERSION}` }
  if (version === 0) {
    await database.batch([...creation(), mark, { sql: IS_CLEAN }])
    return true
  }
  try {
    await database.batch([...upgradeFrom(version), mark])
    return true
  } catch (error) {
    // The next start tries again; until then what does not need the new columns works.
    logger.error('Database upgrade failure', error)
    return false
  }
}

/** Marks a file in which nothing that was deleted can be read. SQLite keeps this number for the application's own use. */
const IS_CLEAN = 'PRAGMA application_id = 1'

/** In files of earlier versions deleted texts still stand, among them tokens and mail addresses of past users. */
async function rewriteOnce(database: SqlDatabase): Promise<void> {
  const [row] = await database.all('PRAGMA application_id')
  if (Number(row.application_id) !== 0) return
  try {
    await database.run('VACUUM')
    await database.run(IS_CLEAN)
  } catch (error) {
    logger.warn('There is no room to rewrite the database yet; the next start tries again', error)
  }
}

const CREATE_CACHE_WITHOUT_GROUP = `CREATE TABLE cache (
  \`key\` TEXT NOT NULL PRIMARY KEY,
  \`value\` TEXT NOT NULL,
  \`created_at\` INTEGER,
  \`valid_before\` INTEGER
)`

/** They open a conversation among many, and find its open questions. They change no column: the version stays. */
const INDEXES = [
  'CREATE INDEX IF NOT EXISTS chat_message_by_time ON chat_message (chat_history_id, ts)',
  'CREATE INDEX IF NOT EXISTS chat_message_open ON chat_message (chat_history_id) WHERE status = 0',
]

const CREATE_SETTINGS = `CREATE TABLE settings (
  \`key\` TEXT NOT NULL PRIMARY KEY,
  \`value\` TEXT NOT NULL
)`

const TABLES = [
  `CREATE TABLE chat_room (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NULL,
    name TEXT NOT NULL,
    category TEXT NOT NULL,
    priority INTEGER DEFAULT 0,
    model TEXT NOT NULL,
    icon_data TEXT NOT NULL,
    color TEXT,
    description TEXT,
    system_prompt TEXT,
    init_message TEXT,
    max_context INTEGER DEFAULT 10,
    created_at INTEGER,
    last_active_time INTEGER
  )`,
  `CREATE TABLE chat_message (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NULL,
    room_id INTEGER NOT NULL,
    chat_history_id INTEGER NULL,
    type TEXT NOT NULL,
    role TEXT NOT NULL,
    user TEXT,
    text TEXT,
    extra TEXT,
    ref_id INTEGER NULL,
    server_id INTEGER NULL,
    status INTEGER DEFAULT 1,
    token_consumed INTEGER NULL,
    quota_consumed INTEGER NULL,
    model TEXT,
    images TEXT NULL,
    file TEXT NULL,
    flags TEXT NULL,
    ts INTEGER NOT NULL
  )`,
  `CREATE TABLE chat_history (
    id INTEGER PRIMARY KEY,
    user_id INTEGER NULL,
    room_id INTEGER NOT NULL,
    title TEXT,
    last_message TEXT,
    model TEXT,
    created_at INTEGER,
    updated_at INTEGER
  )`,
  `CREATE TABLE cache (
    \`key\` TEXT NOT NULL PRIMARY KEY,
    \`value\` TEXT NOT NULL,
    \`group\` TEXT NULL,
    \`created_at\` INTEGER,
    \`valid_before\` INTEGER
  )`,
  `CREATE TABLE creative_island_history (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NULL,
    item_id TEXT NOT NULL,
    arguments TEXT NULL,
    prompt TEXT NULL,
    answer TEXT NULL,
    task_id TEXT NULL,
    status TEXT NULL,
    created_at INTEGER NOT NULL
  )`,
  CREATE_SETTINGS,
]

/** The room that every new installation has, made in April 2023. */
const DEFAULT_ROOM = `INSERT INTO chat_room
  (id, name, category, priority, model, icon_data, color, created_at, last_active_time)
  VALUES (1, '随便聊聊', 'system', 99999, 'openai:gpt-3.5-turbo', '57683,MaterialIcons', 'FF4CAF50', 1680969581486, ?)`

function creation(): SqlStatement[] {
  return [...TABLES.map(sql => ({ sql })), { sql: DEFAULT_ROOM, values: [device().clock.now()] }]
}

interface UpgradeStep {
  /** The first version that has it from the start. */
  readonly since: number
  readonly statements: readonly string[]
}

export const UPGRADE_STEPS: readonly UpgradeStep[] = [
  {
    since: 2,
    statements: [
      'ALTER TABLE chat_room ADD COLUMN color TEXT',
      "UPDATE chat_room SET color = 'FF4CAF50' WHERE category = 'system'",
    ],
  },
  {
    since: 3,
    statements: [
      'ALTER TABLE chat_message ADD COLUMN extra TEXT',
      'ALTER TABLE chat_message ADD COLUMN model TEXT',
    ],
  },
  { since: 5, statements: [CREATE_CACHE_WITHOUT_GROUP] },
  {
    since: 6,
    statements: [
      `CREATE TABLE creative_island_history (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        item_id TEXT NOT NULL,
        arguments TEXT NULL,
        prompt TEXT NULL,
        answer TEXT NULL,
        created_at INTEGER NOT NULL
      )`,
    ],
  },
  {
    since: 7,
    statements: [
      'ALTER TABLE creative_island_history ADD COLUMN task_id TEXT NULL',
      'ALTER TABLE creative_island_history ADD COLUMN status TEXT NULL',
    ],
  },
  { since: 10, statements: ['ALTER TABLE cache ADD COLUMN `group` TEXT NULL'] },
  { since: 11, statements: [CREATE_SETTINGS] },
  {
    since: 12,
    statements: [
      'ALTER TABLE chat_room ADD COLUMN user_id INTEGER NULL',
      'ALTER TABLE creative_island_history ADD COLUMN user_id INTEGER NULL',
    ],
  },
  { since: 13, statements: ['ALTER TABLE chat_message ADD COLUMN user_id INTEGER NULL'] },
  {
    since: 14,
    statements: [
      'ALTER TABLE chat_message ADD COLUMN ref_id INTEGER NULL',
      'ALTER TABLE chat_message ADD COLUMN token_consumed INTEGER NULL',
      'ALTER TABLE chat_message ADD COLUMN quota_consumed INTEGER NULL',
    ],
  },
  {
    since: 15,
    statements: [
      'ALTER TABLE chat_room ADD COLUMN init_message TEXT',
      'ALTER TABLE chat_room ADD COLUMN max_context INTEGER DEFAULT 10',
    ],
  },
  {
    since: 20,
    statements: [
      'ALTER TABLE chat_message ADD COLUMN chat_history_id INTEGER NULL',
      `CREATE TABLE chat_history (
        id INTEGER PRIMARY KEY,
        user_id INTEGER NULL,
        room_id INTEGER NOT NULL,
        title TEXT,
        last_message TEXT,
        created_at INTEGER,
        updated_at INTEGER
      )`,
    ],
  },
  { since: 23, statements: ['ALTER TABLE chat_history ADD COLUMN model TEXT'] },
  { since: 24, statements: ['ALTER TABLE chat_message ADD COLUMN server_id INTEGER NULL'] },
  { since: 25, statements: ['ALTER TABLE chat_message ADD COLUMN status INTEGER DEFAULT 1'] },
  { since: 26, statements: ['ALTER TABLE chat_message ADD COLUMN images TEXT NULL'] },
  { since: 27, statements: ['ALTER TABLE chat_message ADD COLUMN file TEXT NULL'] },
  { since: 28, statements: ['ALTER TABLE chat_message ADD COLUMN flags TEXT NULL'] },
]

function upgradeFrom(version: number): SqlStatement[] {
  return UPGRADE_STEPS.filter(step => version < step.since).flatMap(step =>
    step.statements.map(sql => ({ sql })),
  )
}
