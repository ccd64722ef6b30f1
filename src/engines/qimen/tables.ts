/**
 * The fixed furniture of the nine palaces (1 坎, 2 坤, 3 震, 4 巽, 5 centre, 6 乾, 7 兑, 8 艮, 9 离): what stands
 * where at home, in which order the palaces follow one another, and the elements.
 */
import { type Element, modulo, PAIRS, type Pillar, pairIndex, type Stem, type Table } from '../../calendar'

/** The sixty pairs, 甲子 first. */
export const sixty_jiazi = PAIRS

/** The flying plate (飞盘) goes through all nine palaces by number. */
export const FPGongXuShu: readonly number[] = [4, 5, 6, 7, 8, 9, 1, 2, 3]
/** The turning plate (转盘) goes clockwise round the centre, which comes last and takes no part. */
export const ZPGongXuShu: readonly number[] = [4, 9, 2, 7, 6, 1, 8, 3, 5]

/** Stars and gates at home, read at the palace number. */
export const HOME_STARS = ' 天蓬 天芮 天冲 天辅 天禽 天心 天柱 天任 天英'.split(' ')
export const HOME_GATES = ' 休门 死门 伤门 杜门 中门 开门 惊门 生门 景门'.split(' ')

/** The order in which the stems lie on the plates: the six 仪, then the three 奇 backward. */
export const PLATE_STEMS: readonly Stem[] = [...'戊己庚辛壬癸丁丙乙']

export const PALACE_ELEMENTS = ['', ...'水土木木土金金土火'] as Element[]
export const BaMenWX: Table<Element> = {
  休门: '水',
  死门: '土',
  伤门: '木',
  杜门: '木',
  中门: '土',
  开门: '金',
  惊门: '金',
  生门: '土',
  景门: '火',
}
export const JiuXingWX: Table<Element> = {
  天辅: '木',
  天英: '火',
  天芮: '土',
  天柱: '金',
  天心: '金',
  天蓬: '水',
  天任: '土',
  天冲: '木',
  天禽: '土',
  禽芮: '土',
}
export const BashenWX: Table<Element> = {
  值符: '土',
  腾蛇: '火',
  太阴: '金',
  六合: '木',
  白虎: '金',
  玄武: '水',
  九地: '土',
  九天: '金',
  勾陈: '土',
  太常: '土',
  朱雀: '火',
}

/** 甲 never shows on a plate: the leader of each decade of hours hides under a stem, 甲子 under 戊. */
export const xunshouMap: Table = {
  戊: '甲子戊',
  己: '甲戌己',
  庚: '甲申庚',
  辛: '甲午辛',
  壬: '甲辰壬',
  癸: '甲寅癸',
}
/** The stem under which the leader of the pillar's decade hides. A text that is no pair counts as 甲子. */
export const getXunshouGan = (pillar: Pillar): Stem =>
  PLATE_STEMS[Math.floor(Math.max(pairIndex(pillar), 0) / 10)]
/** The leader with its stem, such as 甲子戊. */
export const getXunShou = (pillar: Pillar): string => xunshouMap[getXunshouGan(pillar)]

/** The palace some steps after another, by number; 1 follows 9. */
export const palaceAfter = (palace: number, steps: number): number => modulo(palace - 1 + steps, 9) + 1

/** The earth plate: the stems laid from the palace of the ju, forward in yang dun, backward in yin dun. */
export const getYinYangTianGanMap = (isYang: boolean, ju: number): Map<number, Stem> =>
  new Map(PLATE_STEMS.map((stem, i) => [palaceAfter(ju, isYang ? i : -i), stem]))
