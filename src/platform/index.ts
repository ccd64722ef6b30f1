export * from './device'
export * from './files'
export * from './sql'
