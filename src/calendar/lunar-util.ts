/** The vocabulary under the names by which the schools ask for it. The lists with '' in front are read at index + 1. */
import { almanac, avoidedActivities, hexCode, suitableActivities } from './almanac'
import {
  ANIMALS,
  BRANCH_ELEMENTS,
  BRANCHES,
  decadeIndex,
  HIDDEN_STEMS,
  hourBranch,
  NA_YIN,
  PAIRS,
  type Pillar,
  pairIndex,
  STEM_ELEMENTS,
  STEMS,
  type Table,
  tenGod,
  VOID_BRANCHES,
  voidBranches,
} from './vocabulary'

const DAY_NAMES = ['初', '十', '廿'].flatMap(tens => [...'一二三四五六七八九十'].map(ones => tens + ones))
DAY_NAMES[19] = '二十'
DAY_NAMES[29] = '三十'

export const LunarUtil = {
  ganNames: ['', ...STEMS] as readonly string[],
  zhiNames: ['', ...BRANCHES] as readonly string[],
  shengXiaoNames: ['', ...ANIMALS] as readonly string[],
  xunKongPairs: VOID_BRANCHES,
  monthNames: ['', ...'正二三四五六七八九十冬腊'] as readonly string[],
  weekNames: [...'日一二三四五六'] as readonly string[],
  dayNames: ['', ...DAY_NAMES] as readonly string[],
  jiaZiNames: PAIRS,
  jiaZiNaYin: NA_YIN,
  ganWuXing: Object.fromEntries(STEMS.map((stem, i) => [stem, STEM_ELEMENTS[i]])) as Table,
  zhiWuXing: Object.fromEntries(BRANCHES.map((branch, i) => [branch, BRANCH_ELEMENTS[i]])) as Table,
  /** Keys are the day stem followed by the other stem. */
  ganShiShen: Object.fromEntries(
    STEMS.flatMap(day => STEMS.map(other => [day + other, tenGod(day, other)])),
  ) as Table,
  zhiCangGan: HIDDEN_STEMS,

  getJiaZiIndex: pairIndex,
  getXunIndex: decadeIndex,
  getXunKong: (pillar: Pillar): string => voidBranches(pillar),

  hex: hexCode,

  /** `offset` + the position of the text, or −1 whatever the offset. */
  find(text: string, texts: readonly string[], offset: number): number {
    const position = texts.indexOf(text)
    return position < 0 ? -1 : position + offset
  },

  /** The branch index of a clock text "HH:mm"; a text that is none counts as 子. */
  getTimeZhiIndex: (clock: string): number => hourBranch(Number(clock.slice(0, 2)) || 0),

  /* What suits a day of that month and day pillar, and what to avoid: all of it needs `loadAlmanac`. */
  get yiJiNames(): readonly string[] {
    return almanac().ACTIVITY_NAMES
  },
  get yiJiData(): string {
    return almanac().ACTIVITIES
  },
  getDayYi: suitableActivities,
  getDayJi: avoidedActivities,
}
