/** What the input forms of the schools remember beside notebooks and places: the chat about the last chart. */
import { logger } from '../base'
import { Cache } from '../local'
import { SCHOOLS } from './schools'

/** A new chart goes on with no earlier chat. */
export function forgetLastChats(): void {
  Promise.all(Object.values(SCHOOLS).map(({ lastChatKey }) => Cache.setInt(lastChatKey, 0))).catch(error =>
    logger.warn('The chats of earlier charts are still remembered', error),
  )
}
