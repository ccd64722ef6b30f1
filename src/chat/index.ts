export { CHAT_SCREENS } from './routes'
export type * from './types'
