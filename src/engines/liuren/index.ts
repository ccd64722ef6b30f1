/** The door of the Da Liu Ren engine. */
export { type LiuRenPhase, LiurenConstant, type RelationCode } from './constant'
export { type LiuRenSettings, Paipan } from './paipan'
export * from './pan-info'
export { LiuRenResult } from './result'
export { ShenSha, type SpiritMap, type SpiritTable } from './shen-sha'
export * from './strategy'
