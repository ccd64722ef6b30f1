/** The door of the quick note. */
export { ShannianInputWidget } from './shannian-input-widget'
