/** Ids for what has none of its own. */
import { device } from '../platform'

export const randomId = (): string => device().random.uuid()
