/** The almanac of one day, as the entries that the calendar lists below its months. */
import { type CivilTime, type JieQi, type Lunar, Solar, type Table, twoDigits } from '../../calendar'
import { findWuWangDate, getWuWangDateList, type WuWangDate } from './earth-periods'
import { getFestivals } from './pages'

/** One entry: its body, or its title where it has none. */
export interface CalendarEvent {
  readonly title: string
  /**
   * Festivals have no body. For the others, kind tells which of the four shapes it is, and the
   * panel chooses its card by that.
   */
  readonly body?: DateBody | AlmanacBody | TermBody | PentadBody
}

export interface DateBody {
  readonly kind: 'date'
  readonly dayOfMonth: number
  readonly weekday: string
  readonly lunarDate: string
  /** The pillars of year, month, day and hour, each a label, a stem and a branch. */
  readonly pillars: readonly (readonly [label: string, stem: string, branch: string])[]
  /** The term before the moment and the one after it. */
  readonly terms: readonly string[]
  readonly suitable: string
  readonly avoided: string
}

export interface AlmanacBody {
  readonly kind: 'almanac'
  readonly rows: readonly (readonly (readonly [label: string, value: string])[])[]
  /**
   * Undefined when no part of the day lies in such a period; the row is then left out.
   */
  readonly earthPeriod: string | undefined
  readonly taboos: string
}

export interface TermBody {
  readonly kind: 'term'
  readonly name: string
  readonly text: string
}

export interface PentadBody {
  readonly kind: 'pentad'
  /** The third of the term and the pentad's name. */
  readonly name: string
  readonly meaning: string
}

/** 彭祖百忌 of the day's stem and branch. */
const STEM_TABOOS = [
  '甲不开仓财物耗散',
  '乙不栽植千株不长',
  '丙不修灶必见灾殃',
  '丁不剃头头必生疮',
  '戊不受田田主不祥',
  '己不破券二比并亡',
  '庚不经络织机虚张',
  '辛不合酱主人不尝',
  '壬不泱水更难提防',
  '癸不词讼理弱敌强',
]
/**
 * Picked by the index of the day's branch as the stems are by theirs, so the order of both lists,
 * from 子 and from 甲, must not change.
 */
const BRANCH_TABOOS = [
  '子不问卜自惹祸殃',
  '丑不冠带主不还乡',
  '寅不祭祀神鬼不尝',
  '卯不穿井水泉不香',
  '辰不哭泣必主重丧',
  '巳不远行财物伏藏',
  '午不苫盖屋主更张',
  '未不服药毒气入肠',
  '申不安床鬼祟入房',
  '酉不会客醉坐颠狂',
  '戌不吃犬作怪上床',
  '亥不嫁娶不利新郎',
]

/** The entries of the moment's day. Needs `loadAlmanac`; `pentads` come from `loadPentads`. */
export function getEventsForDay(moment: CivilTime, pentads: Table): CalendarEvent[] {
  const solar = Solar.fromDate(moment)
  const lunar = solar.getLunar()
  // Empty on a day on which no term begins, so that the entry is left out below.
  const term = lunar.getJieQi()
  return [
    { title: '日历', body: dateBody(solar, lunar) },
    { title: '黄历', body: almanacBody(solar, lunar) },
    ...(term ? [{ title: term, body: termBody(lunar, term) }] : []),
    { title: '物候', body: pentadBody(lunar, pentads) },
    ...getFestivals(solar, { other: true }).map(title => ({ title })),
  ]
}

function dateBody(solar: Solar, lunar: Lunar): DateBody {
  const eightChar = lunar.getEightChar()
  return {
    kind: 'date',
    dayOfMonth: solar.day,
    weekday: `星期${lunar.getWeekInChinese()}`,
    lunarDate: lunarDate(lunar),
    pillars: [
      ['年', eightChar.getYearGan(), eightChar.getYearZhi()],
      ['月', eightChar.getMonthGan(), eightChar.getMonthZhi()],
      ['日', eightChar.getDayGan(), eightChar.getDayZhi()],
      ['时', eightChar.getTimeGan(), eightChar.getTimeZhi()],
    ],
    terms: [lunar.getPrevJieQi(), lunar.getNextJieQi()].map(termText),
    suitable: lunar.getDayYi().join(' '),
    avoided: lunar.getDayJi().join(' '),
  }
}

function almanacBody(solar: Solar, lunar: Lunar): AlmanacBody {
  // The list holds the periods that end in the day's own year. That suffices for early January
  // too, since the first of them ends with 立春 in February.
  const period = findWuWangDate(getWuWangDateList(solar.year), solar)
  return {
    kind: 'almanac',
    rows: [
      [
        ['五行', lunar.getDayNaYin()],
        ['冲煞', `冲${lunar.getDayChongShengXiao()}煞${lunar.getDaySha()}`],
        ['值神', lunar.getDayTianShen()],
      ],
      [
        ['财神', lunar.getDayPositionCaiDesc()],
        ['喜神', lunar.getDayPositionXiDesc()],
      ],
      [
        ['福神', lunar.getDayPositionFuDesc()],
        ['阳贵', lunar.getDayPositionYangGuiDesc()],
      ],
    ],
    earthPeriod: period && periodText(period),
    taboos: `${STEM_TABOOS[lunar.dayGanIndex]}  ${BRANCH_TABOOS[lunar.dayZhiIndex]}`,
  }
}

function termBody(lunar: Lunar, name: string): TermBody {
  // The argument makes the search go by whole days. At 08:00 on 21 December 2033 it finds the
  // solstice of 21:45 that evening; without it, the term before would come back and its time would
  // stand under the wrong name.
  const { hour, minute, second } = lunar.getPrevJieQi(true).getSolar()
  const time = [hour, minute, second].map(twoDigits).join(':')
  return { kind: 'term', name, text: `${lunarDate(lunar)}  时间：${time}` }
}

function pentadBody(lunar: Lunar, pentads: Table): PentadBody {
  // The third comes with a space, as in '大雪 初候', while the table's keys have none. The name shown
  // keeps the space.
  const third = lunar.getHou()
  // The text up to the first full stop is the pentad's name, the rest its meaning. '甲。乙。' splits
  // into '甲', '乙' and an empty piece, and joining the last two gives '乙。' with its full stop. A
  // key that the table lacks would throw here.
  const [name, ...meaning] = pentads[third.replace(' ', '')]!.split('。')
  return { kind: 'pentad', name: `${third} ${name}`, meaning: meaning.join('。') }
}

/**
 * The month's name carries 闰 in a leap month, as in 闰冬月初一.
 */
const lunarDate = (lunar: Lunar): string => `${lunar.getMonthInChinese()}月${lunar.getDayInChinese()}`

/** 冬至 21日 23:03 */
function termText(term: JieQi): string {
  // Day, hour and minute are padded to two digits here, as in '05日 15:03', whereas periodText
  // writes them bare.
  const { day, hour, minute } = term.getSolar()
  return `${term.getName()} ${twoDigits(day)}日 ${twoDigits(hour)}:${twoDigits(minute)}`
}

/** 1月17日 4:5 - 2月4日 4:27 */
const periodText = ({ dateStart, dateEnd }: WuWangDate): string =>
  [dateStart, dateEnd]
    .map(({ month, day, hour, minute }) => `${month}月${day}日 ${hour}:${minute}`)
    .join(' - ')
