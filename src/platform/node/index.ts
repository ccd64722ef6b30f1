export * from './faulty-files'
export * from './node-files'
export * from './sql'
