/** The door of the four-pillars engine. */
export { BaZi } from './chart'
export { BaZiShenShaUtil } from './natal-spirits'
export { BaZiSetting, BaZiUtil } from './setting'
export { BaZiShenShaMap } from './spirit-tables'
export { BaZiMap, BaziUtil } from './tables'
