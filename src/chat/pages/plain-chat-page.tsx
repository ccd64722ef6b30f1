/** A conversation in its plainest form: its texts, a field for the next question, and a way to stop the answer. */
import { type FormEvent, useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { Message } from '../../local'
import { device } from '../../platform'
import {
  Page,
  PageAction,
  type PathParameters,
  showErrorMessageEnhanced,
  useBloc,
  WeakTextButton,
} from '../../ui'
import {
  ChatMessageSendEvent,
  type ChatMessageState,
  ChatMessageStopEvent,
  ChatMessagesLoaded,
  FREE_CHAT_ROOM,
  GrowingMessages,
  useConversation,
} from '../engine'
import type { MessageUpdates } from '../types'

export function PlainChatPage({ chatId, draft, initMessage, title }: PathParameters<'/chat-anywhere'>) {
  const { bloc, startNew } = useConversation(FREE_CHAT_ROOM, chatId)
  const [text, setText] = useState(draft ?? initMessage ?? '')
  const updates = useMemo(() => new GrowingMessages(bloc), [bloc])
  const [messages, setMessages] = useState<readonly Message[]>([])
  const isBusy = useBloc(bloc, isProcessing)

  useEffect(() => {
    const follow = (state: ChatMessageState) => {
      if (!(state instanceof ChatMessagesLoaded)) return
      setMessages(state.messages)
      if (state.error) showErrorMessageEnhanced(state.error)
    }
    setMessages([])
    follow(bloc.state)
    return bloc.subscribe(follow)
  }, [bloc])

  const send = (event: FormEvent) => {
    event.preventDefault()
    const question = text.trim()
    if (question === '' || isBusy) return
    setText('')
    const ts = device().clock.now()
    const message = Message.fromJson({ id: 0, role: 'sender', text: question, type: 'text', user: 'me', ts })
    void bloc.add(new ChatMessageSendEvent(message))
  }

  return (
    <Page
      title={title ?? '聊天'}
      actions={<PageAction onPress={startNew}>新对话</PageAction>}
      footer={
        <form onSubmit={send}>
          <input aria-label="问题" value={text} onChange={event => setText(event.target.value)} />
          {isBusy ? (
            <WeakTextButton title="停止" onPressed={() => void bloc.add(new ChatMessageStopEvent())} />
          ) : (
            <button type="submit">发送</button>
          )}
        </form>
      }
    >
      <ol aria-label="对话" data-chat-id={bloc.chatHistoryId}>
        {messages.map(message => (
          <PlainMessage
            key={message.id}
            message={message}
            updates={updates}
            onResend={() => void bloc.add(new ChatMessageSendEvent(message, { isResent: true }))}
          />
        ))}
      </ol>
    </Page>
  )
}

const isProcessing = (state: ChatMessageState): boolean => 'processing' in state && state.processing

function PlainMessage(props: {
  readonly message: Message
  readonly updates: MessageUpdates
  readonly onResend: () => void
}) {
  const { message, updates, onResend } = props
  const id = message.id ?? 0
  const current = useSyncExternalStore(
    useMemo(() => listener => updates.subscribe(id, listener), [updates, id]),
    () => updates.current(id),
  )
  const { role, type, text } = current?.message ?? message
  return (
    <li
      style={{ whiteSpace: 'pre-wrap' }}
      data-role={type === 'text' ? role : type}
      data-growing={current !== undefined}
    >
      {text}
      {message.status === 2 && <WeakTextButton title="重新发送" onPressed={onResend} />}
    </li>
  )
}
