/** The door of the Zi Wei Dou Shu engine. */
export type { Gender } from './branches'
export { type GongInfo, getZiWeiPan, type StarEntry, type ZiWeiPan } from './chart'
export { getLaiyin, PAN_TYPE } from './palaces'
export * as ZiweiUtil from './reference'
export { loadZiweiTexts, type ZiweiTexts } from './texts'
export { GetSiHuaMap, type LocatedTransformations, type Transformation } from './transformations'
