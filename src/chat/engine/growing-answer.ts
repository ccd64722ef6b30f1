/** Puts an answer together from its pieces: text, reasoning, and what the server says about it. */
import { decodeJson, type JsonRecord, recordEntry } from '../../base'
import { type Message, pushExtra, updateExtra } from '../../local'
import { type ChatStreamRespData, RequestError } from '../../servers'

export class GrowingAnswer {
  #message: Message
  #reasoning = ''
  #isThinking = false
  /** The question's id on the server. */
  questionId: number | undefined
  /** What the server reported in place of an answer, or of its end. */
  failure: RequestError | undefined

  constructor(message: Message) {
    this.#message = message
  }

  get message(): Message {
    return this.#message
  }

  add(pieces: readonly ChatStreamRespData[]): void {
    for (const piece of pieces) {
      const { role, content, code = 0, error } = piece
      if (code > 0) this.failure = new RequestError(error || 'Request processing failure', { status: code })
      else if (role === 'system') this.#readNote(content)
      else if (this.#isThinking) this.#think(content)
      else this.#write(content)
    }
  }

  #write(text: string): void {
    this.#message = { ...this.#message, text: this.#message.text + text }
  }

  /** Some models close their reasoning in the text itself, before the server says so. */
  #think(content: string): void {
    const [reasoning, ...rest] = (this.#reasoning + content).split('</think>')
    this.#reasoning = reasoning
    if (rest.length > 0) this.#write(rest.join('</think>'))
    this.#message = updateExtra(this.#message, { reasoning: reasoning.replace(/<\/?think>/g, '') })
  }

  #readNote(content: string): void {
    const note = readObject(content)
    const number = (key: string) => (typeof note?.[key] === 'number' ? note[key] : 0)
    switch (note?.type) {
      case 'summary': {
        this.questionId = number('question_id') || undefined
        const [quota, tokens] = [number('quota_consumed'), number('token')]
        this.#message = {
          ...this.#message,
          serverId: number('answer_id') || null,
          ...(quota === 0 && tokens === 0 ? {} : { quotaConsumed: quota, tokenConsumed: tokens }),
        }
        if (note.info) this.#message = updateExtra(this.#message, { info: note.info })
        return
      }
      case 'thinking':
        this.#message = pushExtra(this.#message, 'thinking')
        this.#isThinking = true
        return
      case 'thinking-done':
        this.#message = updateExtra(pushExtra(this.#message, 'thinking-done'), {
          thinking_time_consumed: number('time_consumed'),
        })
        this.#isThinking = false
    }
  }
}

function readObject(text: string): JsonRecord | undefined {
  try {
    return recordEntry(decodeJson(text), 'note')
  } catch {
    // Servers may send notes of kinds that came later; they are no part of the answer in any case.
    return undefined
  }
}
