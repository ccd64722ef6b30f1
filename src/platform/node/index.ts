export * from './sql'
