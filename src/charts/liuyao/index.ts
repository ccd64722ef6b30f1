/** The door of the Liu Yao chart view. */
export { LiuYaoWidget } from './liuyao-widget'
