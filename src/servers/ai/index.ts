export * from './account'
export * from './info'
export { localAiUserID } from './user-id'
