/** The door of the calendar. */
export * from './lunar-util'
export * from './vocabulary'
