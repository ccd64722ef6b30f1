/** The door of the calendar. */
export * from './civil'
export * from './eight-char'
export * from './luck'
export * from './lunar'
export * from './lunar-util'
export { JieQi, LunarMonth, LunarYear, TERM_KEYS } from './lunar-year'
export * from './solar'
export * from './vocabulary'
