/** The door of what the engines share. */
export * from './chart-text'
export * from './common-util'
export * from './pillars'
export * from './spirits'
export * from './tables'
