/** The names of the solar terms. */

/** The 31 terms of a year's table. Latin keys name terms that lie outside the year; even places hold jie terms. */
export const TERM_KEYS: readonly string[] = (
  'DA_XUE 冬至 小寒 大寒 立春 雨水 惊蛰 春分 清明 谷雨 立夏 小满 芒种 夏至 小暑 大暑 立秋 处暑 白露 秋分 寒露 霜降 立冬 小雪 ' +
  '大雪 DONG_ZHI XIAO_HAN DA_HAN LI_CHUN YU_SHUI JING_ZHE'
).split(' ')

/** The names behind the keys: the 24 terms, from 大雪, again and again. */
export const termName = (position: number): string => TERM_KEYS[position % 24 || 24]

/** The place of 立春, with which the year of the pillars begins. */
export const LI_CHUN = 4
