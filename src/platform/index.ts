export * from './device'
export * from './files'
export * from './preferences'
export * from './sql'
