/** The messages of the server's rooms and groups in the form that a conversation is drawn from. */

import type { ShownMessage } from '../../chat'
import { Message, MessageState } from '../../local'
import type { GroupMessage, MessageInServer } from '../../servers'

/** Messages of a group tell neither their user nor their room. */
export function shownMessage(message: MessageInServer | GroupMessage): ShownMessage {
  const isUsers = message.role === 1 || message.role === 'user'
  return {
    message: {
      ...BLANK,
      id: message.id,
      serverId: message.id,
      role: isUsers ? 'sender' : 'receiver',
      text: message.message,
      ts: message.createdAt,
      model: message.model,
      refId: message.pid,
      quotaConsumed: message.quotaConsumed,
      tokenConsumed: message.tokenConsumed,
      userId: 'userId' in message ? message.userId : null,
      roomId: 'roomId' in message ? message.roomId : null,
    },
    state: MessageState.fromJson({}),
    isReady: true,
  }
}

const BLANK = Message.fromJson({ id: 0, role: 'receiver', text: '', type: 'text' })
