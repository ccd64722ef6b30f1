export * from './engine/free-count-bloc'
export { CHAT_SCREENS } from './routes'
export type * from './types'
export { showWelcomeDialog } from './welcome-dialog'
