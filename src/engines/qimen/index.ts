/** The door of the Qi Men Dun Jia engine. */
export type { PanInfo, Yuan } from './ju'
export { QIMEN_METHODS, type QiMenMethod } from './methods'
export { QiMenPaipan, type QiMenSettings } from './paipan'
export type { QiMenGongInfo } from './palaces'
export * as QMUtil from './qm-util'
export * as QMWangShuai from './strength'
