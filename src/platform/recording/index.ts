export * from './memory-files'
export * from './recording-device'
export * from './web-view-files'
