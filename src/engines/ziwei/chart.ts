/** Casts a Zi Wei Dou Shu chart: twelve palaces with their stars, transformations, stages and limits. */
import {
  type Branch,
  branchIndex,
  type CivilTime,
  isYang,
  lunarAt,
  type Pillar,
  Solar,
  type Stem,
} from '../../calendar'
import { branchOf, type Gender, type StarMap } from './branches'
import { GetChangShengMap, GetDaXianMap, GetLiuNianMap, GetXiaoXianMap } from './limits'
import { brightness, GetStar14Map, GetZiWeiGong } from './main-stars'
import { findHourZhiStar, GetMonthStarMap, GetOtherMap } from './moment-stars'
import { GetMsgMap, GetMsgZhu, GetWuXing, GetYinShouArr, getLaiyin, PAN_TYPE, palacePillar } from './palaces'
import { type LocatedTransformations, locateTransformations, mergeMap } from './transformations'
import {
  GetYearGanStarMap,
  GetYearZhiStarMap,
  getBoShi,
  getJiangQianShiErShen,
  getSuiQian,
} from './year-stars'

export interface StarEntry {
  readonly level: 1
  /** 庙, 旺, 得, 利, 平, 不 or 陷; empty for a star without grade. */
  readonly 级别: string
}

export interface GongInfo {
  readonly gan: Stem
  readonly zhi: Branch
  readonly gongName: string
  /** First and last age of the decade limit. */
  readonly daXian: readonly [number, number]
  /** Ages whose minor limit and whose year falls here. */
  readonly xiaoXian: readonly number[]
  readonly liuNian: readonly number[]
  /** What the palace's own stem transforms, and where that star stands. */
  readonly siHua: LocatedTransformations
  /** By name: main stars, then those of month, hour, year stem and year branch, then the others. */
  readonly stars: ReadonlyMap<string, StarEntry>
  readonly changSheng: string
  readonly boShi: string
  readonly jiangQian: string
  readonly suiQian: string
}

export interface ZiWeiPan {
  /** 0: 天盘, 1: 地盘, 2: 人盘. */
  readonly panType: number
  /** The branch of the body palace. */
  readonly shenGong: Branch
  readonly mingZhu: string
  readonly shenZhu: string
  /** Such as 水2局. */
  readonly wuXingJu: string
  readonly gender: Gender
  readonly yinYangPan: '阳' | '阴'
  /** Whether the palaces follow 命宫 forward. */
  readonly shunXingGongWei: boolean
  /** The 来因 palace and its two marks. */
  readonly laiyin: readonly [palace: Branch, firstMark: Branch, secondMark: Branch]
  /** By branch, 命宫 first. */
  readonly gongMap: ReadonlyMap<Branch, GongInfo>
  readonly mingPanMap: ReadonlyMap<Branch, string>
  /** The pillars of the palaces from 寅 to 丑. */
  readonly yinShou: readonly Pillar[]
  readonly yearGan: Stem
}

/**
 * The moment is a reading of the civil clock; one that the calendar does not know fails with the calendar's text.
 * `isWanZiShiToday`: the hour from 23:00 still belongs to its own day. `clockTime` is the clock's reading of a moment
 * that is given in true solar time: it decides the year pillar.
 */
export function getZiWeiPan(
  year: number,
  month: number,
  day: number,
  hour: number,
  minute: number,
  gender: Gender,
  isWanZiShiToday: boolean,
  panType: number,
  clockTime?: CivilTime,
): ZiWeiPan {
  const moment = Solar.fromYmdHms(year, month, day, hour, minute, 1)
  const birth = lunarAt(clockTime ?? moment, moment)
  const yearPillar = birth.getEightChar().getYear()
  const hourPillar = birth.getEightChar().getTime()
  const yearGan = yearPillar[0]
  const yearZhi = yearPillar[1]
  // Only the lunar date moves on with the late hour of 子; the pillars stay those of the moment.
  const lunar = hour === 23 && !isWanZiShiToday ? birth.next(1) : birth
  // A leap month counts as the month that it repeats.
  const lunarMonth = Math.abs(lunar.month)

  const yinShou = GetYinShouArr(yearPillar)
  const heaven = GetMsgMap(lunarMonth, hourPillar, PAN_TYPE.天盘)
  const shenGong = heaven.item2
  const fude = [...heaven.item3].find(([, name]) => name === '福德')![0]
  const { item1: life, item3: mingPanMap } = GetMsgMap(lunarMonth, hourPillar, panType, fude)
  const { item1: bureau, item2: element } = GetWuXing(life, yinShou)
  if (bureau === null) throw new Error(`No palace stands on the branch "${life}".`)
  const { item1: mingZhu, item2: shenZhu } = GetMsgZhu(yearPillar, life)

  const mainStars = GetStar14Map(GetZiWeiGong(Number(bureau), lunar.day)!)
  const placed = [
    mainStars,
    GetMonthStarMap(lunarMonth),
    findHourZhiStar(hourPillar),
    GetYearGanStarMap(yearPillar),
    GetYearZhiStarMap(yearPillar),
  ]
  const others = GetOtherMap(yearPillar, hourPillar, lunarMonth, lunar.day, life, shenGong)
  // The voids are those of the lunar year, the first of them yang; 旬空 is the one of the birth year's polarity.
  const [yangVoid, yinVoid] = lunar.getYearXunKong()
  const isYangBranch = isYang(branchOf(yearPillar))
  others.set('旬空', isYangBranch ? yangVoid : yinVoid)
  others.set('副空', isYangBranch ? yinVoid : yangVoid)

  const stars = starsByPalace([...placed, others])
  const transformable = mergeMap(placed)
  const decades = GetDaXianMap(yearPillar, gender, life)
  const minorLimits = GetXiaoXianMap(yearPillar, gender)
  const years = GetLiuNianMap(yearPillar)
  const stages = GetChangShengMap(element, gender)
  const boShi = getBoShi(yearPillar, gender)
  const jiangQian = getJiangQianShiErShen(yearZhi)
  const suiQian = getSuiQian(yearZhi)

  const gongMap = new Map(
    [...mingPanMap].map(([zhi, gongName]): [Branch, GongInfo] => {
      const gan = palacePillar(yinShou, zhi)![0]
      const info: GongInfo = {
        gan,
        zhi,
        gongName,
        daXian: decades.get(zhi)!,
        xiaoXian: minorLimits.get(zhi)!,
        liuNian: years.get(zhi)!,
        siHua: locateTransformations(gan, transformable),
        stars: stars.get(zhi) ?? new Map(),
        changSheng: stages.get(zhi)!,
        boShi: boShi.get(zhi)!,
        jiangQian: jiangQian.get(zhi)!,
        suiQian: suiQian.get(zhi)!,
      }
      return [zhi, info]
    }),
  )

  const [lifePalace, siblings] = [...mingPanMap.keys()]
  return {
    panType,
    shenGong,
    mingZhu: mingZhu!,
    shenZhu: shenZhu!,
    wuXingJu: `${element}${bureau}局`,
    gender,
    yinYangPan: isYangBranch ? '阳' : '阴',
    shunXingGongWei: branchIndex(siblings) === (branchIndex(lifePalace) + 1) % 12,
    laiyin: getLaiyin(mingPanMap, gender, yinShou, yearGan, hour, minute),
    gongMap,
    mingPanMap,
    yinShou,
    yearGan,
  }
}

/** Sorts the stars into their palaces, in the order in which they were placed. */
function starsByPalace(maps: readonly StarMap[]): Map<Branch, Map<string, StarEntry>> {
  const palaces = new Map<Branch, Map<string, StarEntry>>()
  for (const [star, branch] of maps.flatMap(map => [...map])) {
    const palace = palaces.get(branch) ?? new Map<string, StarEntry>()
    palaces.set(branch, palace.set(star, { level: 1, 级别: brightness(star, branch) }))
  }
  return palaces
}
