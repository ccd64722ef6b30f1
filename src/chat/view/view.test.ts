import { expect, test } from 'vitest'
import { Message } from '../../local'
import type { ShownMessage } from '../types'
import { compareMessages } from './chat-preview'
import { detailsOf, messagesToShare } from './message-details'
import { ChatPreviewController } from './preview-controller'

function shown(id: number, role: 'sender' | 'receiver', more: object = {}): ShownMessage {
  const message = Message.fromJson({ id, role, text: `${id}`, type: 'text', ...more })
  return { message, state: { showTranslate: false, translateText: null, showMarkdown: true }, isReady: true }
}

const MESSAGES = [
  shown(1, 'sender'),
  shown(2, 'receiver', { ref_id: 1 }),
  shown(3, 'sender', { type: 'contextBreak' }),
  shown(4, 'receiver', { ref_id: 1 }),
  shown(5, 'receiver', { ref_id: 99 }),
]

test.each([
  ['a question', 0, ['1', '2', '4']],
  ['an answer', 3, ['1', '4']],
  ['an answer whose question was deleted', 4, ['5']],
])('%s is shared with what belongs to it', (_, index, contents) => {
  expect(messagesToShare(MESSAGES[index]!, MESSAGES).map(({ content }) => content)).toEqual(contents)
})

test('all messages that somebody wrote are selected, and then none', () => {
  const controller = new ChatPreviewController()
  controller.selectAll()
  expect(controller.selectedMessages()).toEqual([])
  controller.setMessages(MESSAGES)
  controller.enterSelectMode()
  controller.toggleMessageSelected(4)
  controller.toggleMessageSelected(1)
  expect(controller.selectedMessages().map(({ message }) => message.id)).toEqual([1, 4])
  controller.selectAll()
  expect(controller.selectedMessages().map(({ message }) => message.id)).toEqual([1, 2, 4, 5])
  controller.selectAll()
  expect(controller.selectedMessages()).toEqual([])
  controller.exitSelectMode()
  expect(controller.state).toEqual({ selectMode: false, selectedMessageIds: new Set() })
})

test.each([
  ['nothing', null, { info: '', thinking: undefined, thinkingTime: 0, error: '' }],
  ['no JSON', '{', { info: '', thinking: undefined }],
  [
    'values of other kinds',
    '{"info":7,"states":"thinking","thinking_time_consumed":"x"}',
    { info: '', thinking: undefined, thinkingTime: 0 },
  ],
  [
    'a reasoning that is over',
    '{"states":["thinking","thinking-done"],"thinking_time_consumed":12.34}',
    { thinking: 'thinking-done', thinkingTime: 12.34 },
  ],
])('the details of a message hold %s', (_, extra, details) => {
  expect(detailsOf({ extra })).toMatchObject(details)
})

test('a list knows older messages above from new ones below', () => {
  const older = [shown(-2, 'sender'), shown(-1, 'receiver')]
  expect(compareMessages([], MESSAGES)).toEqual({ growsAbove: false, hasNewQuestion: false })
  expect(compareMessages(MESSAGES, [...older, ...MESSAGES])).toEqual({
    growsAbove: true,
    hasNewQuestion: false,
  })
  expect(compareMessages(MESSAGES, [...MESSAGES, shown(6, 'receiver')])).toEqual({
    growsAbove: false,
    hasNewQuestion: false,
  })
  expect(compareMessages(MESSAGES, [...MESSAGES, shown(6, 'sender'), shown(7, 'receiver')])).toEqual({
    growsAbove: false,
    hasNewQuestion: true,
  })
})
