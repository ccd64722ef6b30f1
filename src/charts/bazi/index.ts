/** The door of the four-pillars chart view. */
export { BaziWidget } from './bazi-widget'
