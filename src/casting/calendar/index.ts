/** The door of the calendar page. */
export { CalendarWidget } from './calendar-widget'
