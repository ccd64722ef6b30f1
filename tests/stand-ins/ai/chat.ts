/**
 * Answers that come piece by piece, over either transport, and the conversations that the server keeps. Every question
 * that is answered is charged once, whatever becomes of its answer.
 */
import type { Account } from '../accounts'
import type { AiServer } from '../ai-server'
import { Answer, type Request } from '../stand-in'
import { pictureAddress } from './island'

export interface KeptMessage {
  readonly id: number
  readonly user_id: number
  readonly room_id: number
  /** Beyond 2^53: a decimal text here. */
  readonly chat_id: string
  /**
   * Grows with each piece that piecesOf sends, so the history can show an answer that is half
   * written.
   */
  message: string
  readonly role: 1 | 2
  readonly pid: number
  readonly model: string
  /** As in groups: 0 while an answer is being written, 1 when it is whole, 2 when it has failed. */
  status: 0 | 1 | 2
  /** What an answer has cost is known at its end. */
  quota_consumed: number
  token_consumed: number
  readonly CreatedAt: string
  readonly UpdatedAt: string
}

interface ChatBody {
  readonly model: string
  readonly messages: readonly { readonly role: string; readonly content: string }[]
  /** The room. */
  readonly n?: number | null
  readonly history_id?: number | bigint | null
}

/** What each question costs. */
export const PRICE = 10

export function addRoutes(server: AiServer): void {
  const messages = server.kept<KeptMessage[]>('chat-messages', [])

  type Said = Pick<KeptMessage, 'message' | 'role' | 'pid' | 'status'>
  // Puts one message at the end of the list and returns the very object that it stored. speak
  // relies on this: what it later writes to the answer is seen by the history at once. An id is
  // the position in the list plus one, so it stays unique only as long as nothing is removed.
  const keep = (account: Account, body: ChatBody, message: Said) => {
    const now = new Date().toISOString()
    const kept = {
      ...message,
      id: 1 + messages.length,
      user_id: account.id,
      room_id: body.n ?? 1,
      chat_id: String(body.history_id ?? 0),
      model: body.model,
      quota_consumed: 0,
      token_consumed: 0,
      CreatedAt: now,
      UpdatedAt: now,
    }
    messages.push(kept)
    return kept
  }

  // Charges first, then keeps the question, then an empty answer, and returns the generator that
  // fills it. A question that can't be paid for leaves no message behind.
  const answerTo = (account: Account, { body }: Request) => {
    const request = body as ChatBody
    // The last message is the question, and the earlier ones are ignored. An empty list gives an
    // empty question.
    const question = request.messages.at(-1)?.content ?? ''
    if (!server.accounts.charge(account, PRICE, `聊天：${question}`))
      return new Answer(402, { error: '余额不足' })
    // The question is kept before the answer, which needs its id as pid.
    const asked = keep(account, request, { message: question, role: 1, pid: 0, status: 1 })
    // One that never begins has failed.
    return speak(asked, keep(account, request, { message: '', role: 2, pid: asked.id, status: 2 }))
  }
  for (const method of ['POST', 'SOCKET']) server.onUser(method, '/v1/chat/completions', answerTo)

  server.onUser('POST', '/v1/images/generations', (account, { body }) => {
    const { prompt, n } = body as { readonly prompt: string; readonly n: number }
    if (!server.accounts.charge(account, PRICE, `绘图：${prompt}`))
      return new Answer(402, { error: '余额不足' })
    // The seeds run from 0, so two requests for the same number of pictures get the same
    // addresses.
    return { data: Array.from({ length: n }, (_, index) => ({ url: pictureAddress(server, index) })) }
  })

  server.onUser('GET', '/v1/messages/history', (account, { query }) => {
    const [page, perPage] = [Number(query.get('page') ?? 1), Number(query.get('per_page') ?? 20)]
    // Both sides are text, so ids beyond 2^53 are compared digit by digit. Without a history_id
    // the query gives null, which equals no text, and the list is empty.
    const all = messages.filter(
      ({ user_id, chat_id }) => user_id === account.id && chat_id === query.get('history_id'),
    )
    // filter has made a new array, so reversing it in place leaves the kept order alone. The
    // newest come first: page 2 with 20 per page is slice(20, 40).
    const data = all.reverse().slice((page - 1) * perPage, page * perPage)
    return {
      page,
      per_page: perPage,
      total: all.length,
      last_page: Math.ceil(all.length / perPage),
      data: data.map(message => ({ ...message, chat_id: BigInt(message.chat_id) })),
    }
  })
  server.onUser('POST', '/v1/translate/', (_account, { body }) => ({
    result: `Translation of: ${(body as { text: string }).text}`,
  }))
}

/** What has been said is kept, also when the listener leaves. */
async function* speak(question: KeptMessage, answer: KeptMessage) {
  // The body of a generator starts with the first request for a piece, not with the call. Until
  // then the answer keeps the status 2 that answerTo gave it.
  answer.status = 0
  try {
    yield* piecesOf(question, answer)
  } finally {
    // Runs after the last piece, and also when the consumer ends the loop early and the generator
    // is closed at a yield. The answer then counts as whole with the text it has so far.
    answer.status = 1
  }
}

/**
 * Yields notes with the role "system", whose content is JSON, and text with the role "assistant".
 * The pieces of the thinking are sent but not added to the answer, so the history doesn't have
 * them.
 */
async function* piecesOf(question: KeptMessage, answer: KeptMessage) {
  const note = (content: object) => pieceOf('system', JSON.stringify(content))
  if (question.model.includes('r1')) {
    yield note({ type: 'thinking' })
    for (const content of cut(`用户想知道「${question.message}」。先理清问题，再逐条回答。`))
      yield pieceOf('assistant', content)
    yield note({ type: 'thinking-done', time_consumed: 1.2 })
  }
  for (const content of cut(answerOf(question))) {
    // Added before the yield: if the listener leaves at this piece, it is kept all the same.
    answer.message += content
    yield pieceOf('assistant', content)
  }
  // Reached only when all pieces have been taken. An answer that was broken off keeps 0 in both
  // fields, although the question was paid for in answerTo.
  answer.quota_consumed = PRICE
  answer.token_consumed = 42
  yield note({
    type: 'summary',
    question_id: question.id,
    answer_id: answer.id,
    quota_consumed: answer.quota_consumed,
    token: answer.token_consumed,
  })
}

/**
 * One chunk as in OpenAI's streamed chat completions, with the new text under delta.
 */
const pieceOf = (role: string, content: string) => ({ choices: [{ index: 0, delta: { role, content } }] })
/** Long answers come in longer pieces. */
function cut(text: string): string[] {
  // Up to 9000 characters the pieces have 6 characters; 15000 characters give pieces of 10. So a
  // long text makes about 1500 pieces at most.
  const length = Math.max(6, Math.ceil(text.length / 1500))
  // The flag s lets the dot match line breaks, which would otherwise be lost between the pieces,
  // and u keeps surrogate pairs whole. An empty text matches nothing and gives null, hence the
  // empty list.
  return text.match(new RegExp(`.{1,${length}}`, 'gsu')) ?? []
}

const THREE_POINTS = `1. **缘起**：先弄清问题从何而来。
2. **现状**：再看眼下有哪些条件。
3. **去向**：最后想想希望走到哪里。`

const CODE = `可以这样写：

\`\`\`ts
/** 五鼠遁：由日干定子时之干。 */
export function hourStem(day: number, hour: number): number {
  return ((day % 5) * 2 + hour) % 10
}
\`\`\`

甲己日从**甲子**时起，其余依次类推。`

/**
 * The drawing is percent-encoded because spaces and quotes would break the Markdown link, and a
 * bare # would begin a fragment. Parentheses are not encoded, so the drawing must do without them.
 */
const PICTURE = `画好了：

![山水](data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="480" height="300"><path fill="#e8eef2" d="M0 0h480v300H0z"/><circle cx="370" cy="70" r="28" fill="#d9534f"/><path fill="#8aa0a8" d="m0 230 120-130 90 90 80-110 190 150v70H0z"/><path fill="#4f6b74" d="m0 260 150-70 110 50 90-40 130 60v40H0z"/></svg>')})`

/** A question that begins with "说" is answered with the words behind it, "继续" with something else each time. */
function answerOf({ id, message }: KeptMessage): string {
  // The order of the tests matters: the beginnings are looked at first, so "说代码" is answered with
  // "代码" and not with the code. "说" alone gives an empty answer without pieces.
  if (message.startsWith('说')) return message.slice(1)
  if (message.startsWith('继续')) return `好的，接着说。这是第 ${id} 段，后面还有许多。`
  // Stands before the test for "代码", so a question with both words gets the long text. It is long
  // enough for cut to make larger pieces.
  if (message.includes('长文')) return `${THREE_POINTS}\n\n${CODE}\n\n`.repeat(400)
  if (message.includes('代码')) return CODE
  if (message.includes('画')) return PICTURE
  return `关于「${message}」，可以从三个方面来看：\n\n${THREE_POINTS}\n\n还想了解哪一点？`
}
