/** How the chart view sorts stars, and how strong it shows a transformation. */

/** The fourteen main stars. */
export const zhuXing: readonly string[] = [
  '紫微',
  '太阳',
  '太阴',
  '贪狼',
  '巨门',
  '廉贞',
  '武曲',
  '破军',
  '天府',
  '天梁',
  '天机',
  '天同',
  '天相',
  '七杀',
]

/** The secondary stars, and the marks of the four transformations. */
export const fuXing: readonly string[] = [
  '左辅',
  '右弼',
  '天魁',
  '天钺',
  '文昌',
  '文曲',
  '禄存',
  '天马',
  '擎羊',
  '陀罗',
  '火星',
  '铃星',
  '地空',
  '地劫',
  '空劫',
  '禄',
  '权',
  '科',
  '忌',
]

/** How strong each transformation is in a palace, by the palace's branch. */
export const sihuaLevel: Readonly<Record<string, Readonly<Record<string, number>>>> = {
  禄: { 寅: 30, 卯: 30, 辰: 50, 巳: 20, 午: 10, 未: 60, 申: 80, 酉: 99, 戌: 90, 亥: 40, 子: 35, 丑: 50 },
  权: { 寅: 80, 卯: 90, 辰: 90, 巳: 90, 午: 99, 未: 90, 申: 20, 酉: 10, 戌: 30, 亥: 10, 子: 5, 丑: 10 },
  科: { 寅: 90, 卯: 95, 辰: 80, 巳: 20, 午: 10, 未: 15, 申: 5, 酉: 5, 戌: 20, 亥: 80, 子: 80, 丑: 90 },
  忌: { 寅: 35, 卯: 20, 辰: 30, 巳: 25, 午: 5, 未: 30, 申: 80, 酉: 90, 戌: 50, 亥: 80, 子: 99, 丑: 95 },
}
