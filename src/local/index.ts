export * from './cache'
export * from './lru-cache'
export * from './settings'
export { openSystemDatabase, SYSTEM_DATABASE } from './system-database'
