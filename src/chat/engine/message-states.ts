/** How single messages are shown: translated or not, formatted or plain. */
import { decodeJson, logger, provided } from '../../base'
import { CacheRepository, MessageState } from '../../local'

export const MessageStateManager = {
  getKey: (roomId: number, messageId: number): string => `msg:state:${roomId}:${messageId}`,

  /** A message without a state is shown formatted and not translated. */
  async loadRoomStates(roomId: number): Promise<ReadonlyMap<string, MessageState>> {
    const stored = await provided(CacheRepository).getAllInGroup(`room:${roomId}`)
    const states = new Map<string, MessageState>()
    for (const [key, value] of stored) {
      try {
        states.set(key, MessageState.fromJson(decodeJson(value)))
      } catch (error) {
        logger.warn(`The message state "${key}" cannot be read`, error)
      }
    }
    return states
  },
}
