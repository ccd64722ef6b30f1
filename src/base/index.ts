export * from './bloc'
export * from './lock'
export * from './logger'
export * from './record-reader'
