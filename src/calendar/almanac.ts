/** The almanac of a day: what suits it, its spirits and directions. Its long texts are loaded when first needed. */
import {
  ANIMALS,
  type BranchIndex,
  branchOpposite,
  modulo,
  type Pillar,
  pairIndex,
  type StemIndex,
  type Table,
} from './vocabulary'

type AlmanacData = typeof import('./almanac-data')
let data: AlmanacData | undefined

/**
 * Loads activities, holidays and days of commemoration. A screen awaits it once before it asks for any of them; later
 * calls return at once.
 */
export async function loadAlmanac(): Promise<void> {
  data ??= await import('./almanac-data')
}

/** The 72 pentads by term and third (立春初候): the classical name, 。 and what it means. Loaded when first needed. */
export const loadPentads = async (): Promise<Table> => (await import('./pentads')).PENTADS

export function almanac(): AlmanacData {
  if (!data) throw new Error('The almanac has not been loaded: await loadAlmanac() first.')
  return data
}

/** For each day pillar and month pillar, the codes of suitable activities and of those to avoid. */
let activities: Map<string, readonly [string, string]> | undefined

/** The segments read day=months:suitable,avoided, one after the other; every code has two digits. */
function readActivities(text: string): Map<string, readonly [string, string]> {
  const found = new Map<string, readonly [string, string]>()
  for (const [, day, months, suitable, avoided] of text.matchAll(/(..)=(\w+):(\w+),(\w+?)(?=..=|$)/g)) {
    for (const month of months.match(/../g)!) found.set(day + month, [suitable, avoided])
  }
  return found
}

/** Two upper-case hexadecimal digits of the lowest byte. */
export const hexCode = (value: number): string => (value & 0xff).toString(16).padStart(2, '0').toUpperCase()

function activityNames(month: Pillar, day: Pillar, list: 0 | 1): string[] {
  const { ACTIVITIES, ACTIVITY_NAMES } = almanac()
  activities ??= readActivities(ACTIVITIES)
  const code = (pillar: Pillar) => hexCode(pairIndex(pillar))
  const codes = activities.get(code(day) + code(month))?.[list]
  return codes?.match(/../g)?.map(each => ACTIVITY_NAMES[Number.parseInt(each, 16)]) ?? ['无']
}
export const suitableActivities = (month: Pillar, day: Pillar): string[] => activityNames(month, day, 0)
export const avoidedActivities = (month: Pillar, day: Pillar): string[] => activityNames(month, day, 1)

const DUTY_SPIRITS = '青龙 明堂 天刑 朱雀 金匮 天德 白虎 玉堂 天牢 玄武 司命 勾陈'.split(' ')
/** 青龙 stands on 子 in the months 寅 and 申, two branches further in each following month. */
export const dutySpirit = (day: BranchIndex, month: BranchIndex): string =>
  DUTY_SPIRITS[modulo(day + 4 - 2 * month, 12)]

const DIRECTIONS: Readonly<Record<string, string>> = {
  坎: '正北',
  艮: '东北',
  震: '正东',
  巽: '东南',
  离: '正南',
  坤: '西南',
  兑: '正西',
  乾: '西北',
}
/** The trigram of each spirit by day stem, from 甲 on. */
const SPIRIT_TRIGRAMS = {
  yangNoble: '坤坤兑乾艮坎离艮震巽',
  fortune: '坎坤乾巽艮坎坤乾巽艮',
  joy: '艮乾坤离巽艮乾坤离巽',
  wealth: '艮艮坤坤坎坎震震离离',
}
export const spiritDirection = (day: StemIndex, spirit: keyof typeof SPIRIT_TRIGRAMS): string =>
  DIRECTIONS[SPIRIT_TRIGRAMS[spirit][day]]

export const shaDirection = (day: BranchIndex): string => '南东北西'[day % 4]
export const clashingAnimal = (day: BranchIndex): string => ANIMALS[branchOpposite(day)]

/** The third of its term in which a day lies, so many days after the term's own. */
export const pentad = (days: number): string => ['初候', '二候', '三候'][Math.min(2, Math.floor(days / 5))]
