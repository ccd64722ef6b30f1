/** The door of the Da Liu Ren chart view. */
export { LiurenWidget } from './liuren-widget'
