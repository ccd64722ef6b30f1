/** What the input forms of the schools remember beside notebooks: a place, and the chat about the last chart. */
import { logger } from '../base'
import { Cache } from '../local'
import { device } from '../platform'
import { SCHOOLS } from './schools'

/** A new chart goes on with no earlier chat. */
export function forgetLastChats(): void {
  Promise.all(Object.values(SCHOOLS).map(({ lastChatKey }) => Cache.setInt(lastChatKey, 0))).catch(error =>
    logger.warn('The chats of earlier charts are still remembered', error),
  )
}

/** The places of a user's clients, and what was said about them, are not the next user's. */
export function forgetCasts(): void {
  forgetLastChats()
  for (const { sunDateCityKey } of Object.values(SCHOOLS)) device().preferences.remove(sunDateCityKey)
}
