/** The door of the Liu Yao engine. */
export { LiuYaoSetting, LiuYaoUtil } from './casting'
export { LiuYao } from './chart'
export { LINE_RELATIONS, PALACE_ELEMENTS } from './lines'
export { LiuYaoMap } from './map'
export { loadHexagramTexts } from './texts'
