/** The messages of a group as the list of a conversation shows them. */
import { encodeJson } from '../../base'
import { getTypeFromText, Message, MessageState } from '../../local'
import { findMember, type GroupMessage } from '../../servers'
import { MessageStateManager } from '../engine'
import type { ShownMessage } from '../types'
import type { GroupChatLoaded, GroupChatMessagesLoaded } from './group-chat-states'

const PLAIN = MessageState.fromJson({})
const THINKING = encodeJson({ states: ['thinking'] })

export function showGroupMessages(
  { messages, awaited }: GroupChatMessagesLoaded,
  { group, states }: GroupChatLoaded,
): ShownMessage[] {
  return messages.map(message => {
    const member = message.memberId === null ? undefined : findMember(group, message.memberId)
    const isAnswer = message.role !== 'user'
    return {
      message: messageOf(message, awaited.has(message.id)),
      state: states.get(MessageStateManager.getKey(message.groupId, message.id)) ?? PLAIN,
      isReady: !awaited.has(message.id),
      senderName: isAnswer ? member?.modelName : undefined,
      avatarUrl: (isAnswer && member?.avatarUrl) || undefined,
    }
  })
}

function messageOf(message: GroupMessage, isAwaited: boolean): Message {
  const { id, role, type, status, createdAt, groupId, pid } = message
  const isLost = status === 0 && !isAwaited
  return {
    ...Message.fromJson({
      id,
      role,
      text: isLost ? message.message || '未收到回答' : message.message,
      type: 'text',
    }),
    type: getTypeFromText(type),
    ts: createdAt,
    roomId: groupId,
    refId: pid,
    status,
    extra: isAwaited ? THINKING : null,
  }
}
