/** The door of the Liu Yao engine. */
export { LiuYaoSetting, LiuYaoUtil } from './casting'
export { LiuYao } from './chart'
export { LiuYaoMap } from './map'
export { loadHexagramTexts } from './texts'
