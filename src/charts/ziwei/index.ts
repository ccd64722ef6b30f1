/** The door of the Zi Wei Dou Shu chart view, and of its board on the page of a four-pillars chart. */
export { ZIWEIWidget, ZiweiOfBazi } from './ziwei-widget'
