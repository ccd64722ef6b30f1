/** The door of the Zi Wei form. */
export { ZiweiPaipanInputWidget } from './ziwei-paipan-input-widget'
