/** What the input forms of the schools remember beside notebooks: a place, and the chat about the last chart. */
import { logger } from '../base'
import { Cache } from '../local'
import { device } from '../platform'

const SCHOOLS = ['lr', 'qm', 'bz', 'zw', 'ly'] as const

/** Where a form remembers the place it last cast for. */
export type PlaceKey = `${(typeof SCHOOLS)[number]}SunDateCityKey`

/** A new chart goes on with no earlier chat. */
export function forgetLastChats(): void {
  const keys = SCHOOLS.map(school => `${school.toUpperCase()}_LAST_CHAT_ID`)
  Promise.all(keys.map(key => Cache.setInt(key, 0))).catch(error =>
    logger.warn('The chats of earlier charts are still remembered', error),
  )
}

/** The places of a user's clients, and what was said about them, are not the next user's. */
export function forgetCasts(): void {
  forgetLastChats()
  for (const school of SCHOOLS) device().preferences.remove(`${school}SunDateCityKey` satisfies PlaceKey)
}
