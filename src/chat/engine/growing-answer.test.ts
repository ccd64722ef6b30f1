import { expect, test } from 'vitest'
import { decodeExtra, Message } from '../../local'
import { GrowingAnswer } from './growing-answer'

const note = (value: object) => ({ role: 'system', content: JSON.stringify(value) })
const say = (content: string) => ({ role: 'assistant', content })

test.each([
  {
    name: 'reasoning that a model closes in the text itself',
    pieces: [
      note({ type: 'thinking' }),
      say('<think>abc'),
      say('de</think>Hi'),
      note({ type: 'thinking-done', time_consumed: 3 }),
      say('!'),
    ],
    text: 'Hi!',
    extra: { reasoning: 'abcde', states: ['thinking', 'thinking-done'], thinking_time_consumed: 3 },
  },
  {
    name: 'ids and a price from the summary',
    pieces: [
      say('Hi'),
      note({ type: 'summary', question_id: 7, answer_id: 8, quota_consumed: 3, info: 'i' }),
    ],
    text: 'Hi',
    extra: { info: 'i' },
    of: { serverId: 8, quotaConsumed: 3, tokenConsumed: 0 },
    questionId: 7,
  },
  {
    name: 'a summary without a price; notes that nobody knows',
    pieces: [note({ type: 'summary', question_id: 7, answer_id: 8 }), note({ type: 'new' }), say('Hi')],
    text: 'Hi',
    extra: {},
    of: { serverId: 8, quotaConsumed: null },
    questionId: 7,
  },
  {
    name: 'the report of a failure, which is no part of the answer',
    pieces: [say('Hi'), { content: '余额不足', code: 402, error: '余额不足' }],
    text: 'Hi',
    extra: {},
    failure: { message: '余额不足', status: 402 },
  },
])('$name', ({ pieces, text, extra, of = {}, questionId, failure }) => {
  const answer = new GrowingAnswer(
    Message.fromJson({ id: 1, role: 'receiver', text: '', type: 'text', extra: '{}' }),
  )
  for (const piece of pieces) answer.add([piece])
  expect(answer.message).toMatchObject({ text, ...of })
  expect(decodeExtra(answer.message)).toEqual(extra)
  expect(answer.questionId).toBe(questionId)
  if (failure) expect(answer.failure).toMatchObject(failure)
  else expect(answer.failure).toBeUndefined()
})
