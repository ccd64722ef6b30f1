export * from './account'
export * from './examples'
export * from './info'
export { localAiUserID } from './user-id'
