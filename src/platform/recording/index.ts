export * from './memory-files'
export * from './recording-device'
