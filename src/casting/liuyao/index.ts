/** The door of the Liu Yao form. */
export { LiuyaoPaipanInputWidget } from './liuyao-paipan-input-widget'
