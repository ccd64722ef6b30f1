/** The door of the Qi Men Dun Jia engine. */
export { JU_METHOD, type PanInfo, type Yuan } from './ju'
export { QiMenPaipan, type QiMenSettings } from './paipan'
export type { QiMenGongInfo } from './palaces'
export * as QMUtil from './qm-util'
export * as QMWangShuai from './strength'
