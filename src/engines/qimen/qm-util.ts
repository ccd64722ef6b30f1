/** The Qi Men tables and rules under the one name by which boards and forms ask for them. */
export { getChaoShenDayCount, getPanJuInfo } from './ju'
export { getStarMaGW, getXunkongGW } from './palaces'
export {
  BaMenWX,
  BashenWX,
  FPGongXuShu,
  getXunShou,
  getXunshouGan,
  getYinYangTianGanMap,
  JiuXingWX,
  sixty_jiazi,
  xunshouMap,
  ZPGongXuShu,
} from './tables'
