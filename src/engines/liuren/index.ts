/** The door of the Da Liu Ren engine. */
export { type LiuRenPhase, LiurenConstant, LODGINGS, PHASES, type RelationCode } from './constant'
export { GENERAL_NAMES, GENERAL_PHASES, GENERALS } from './generals'
export { type LiuRenSettings, Paipan } from './paipan'
export * from './pan-info'
export { LiuRenResult } from './result'
export { ShenSha, type SpiritMap, type SpiritTable } from './shen-sha'
export * from './strategy'
