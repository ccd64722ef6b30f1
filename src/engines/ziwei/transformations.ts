/** The four transformations (四化) that a stem gives to four stars. */
import { type Branch, modulo, type Pillar, type Table } from '../../calendar'
import { branchOf, GetGanS, type StarMap } from './branches'
import { findHourZhiStar, GetMonthStarMap } from './moment-stars'

export type Transformation = '禄' | '权' | '科' | '忌'
const TRANSFORMATIONS: readonly Transformation[] = ['禄', '权', '科', '忌']

/** A transformation with the star that receives it and the branch where that star stands. */
export type LocatedTransformations = Map<Transformation, readonly [star: string, branch: Branch | null]>

/** The stars of 禄, 权, 科 and 忌. */
const STARS_OF_STEM: Table = {
  甲: '廉贞星 破军星 武曲星 太阳星',
  乙: '天机星 天梁星 紫微星 太阴星',
  丙: '天同星 天机星 文昌 廉贞星',
  丁: '太阴星 天同星 天机星 巨门星',
  戊: '贪狼星 太阴星 右弼 天机星',
  己: '武曲星 贪狼星 天梁星 文曲',
  庚: '太阳星 武曲星 太阴星 天同星',
  辛: '巨门星 太阳星 文曲 文昌',
  壬: '天梁星 紫微星 左辅 武曲星',
  癸: '破军星 巨门星 太阴星 贪狼星',
}

/** Star → transformation, by the first stem that the text contains. */
function siHuaZhi(text: string): Map<string, Transformation> {
  const stem = GetGanS(text)
  const stars = stem ? STARS_OF_STEM[stem].split(' ') : []
  return new Map(stars.map((star, i) => [star, TRANSFORMATIONS[i]]))
}

/** All entries of all maps; where a star occurs twice, the later branch holds. */
export const mergeMap = (maps: readonly StarMap[]): StarMap => new Map(maps.flatMap(map => [...map]))

/** The transformations of a stem with the branches of their stars, `null` for a star that stands nowhere. */
export const locateTransformations = (text: string, stars: StarMap): LocatedTransformations =>
  new Map([...siHuaZhi(text)].map(([star, mark]) => [mark, [star, stars.get(star) ?? null]]))

/** The transformations of the year stem over the main stars and those of month and hour. */
export function GetSiHuaMap(
  yearPillar: Pillar,
  monthPillar: Pillar,
  hourPillar: Pillar,
  mainStars: StarMap,
): LocatedTransformations {
  const monthStars = GetMonthStarMap(modulo(branchOf(monthPillar) - 2, 12) + 1)
  return locateTransformations(yearPillar, mergeMap([mainStars, monthStars, findHourZhiStar(hourPillar)]))
}
