/**
 * The chart types that `PaipanType` codes: the tens name the school, the units the way in which the moment was
 * entered. Beside the schools stand three kinds of notes without a chart.
 */
export type School = 'liuren' | 'bazi' | 'ziwei' | 'qimen' | 'liuyao'

export const QUICK_NOTE = 999
export const DAY_SELECTION = 1000
export const PHENOLOGY = 1001

const SCHOOLS: readonly School[] = ['liuren', 'bazi', 'ziwei', 'qimen', 'liuyao']

/** The school of a chart type, nothing for notes without a chart and for unknown codes. */
export const schoolOf = (type: number | null): School | undefined =>
  type !== null && type >= 0 ? SCHOOLS[Math.floor(type / 10)] : undefined

/** What the notes list filters by, in the order of its buttons: `SearchParam.noteType` is the place in this list. */
export const NOTE_TYPE_FILTERS: readonly {
  readonly title: string
  readonly fits: (type: number | null) => boolean
}[] = [
  { title: '六壬', fits: type => schoolOf(type) === 'liuren' },
  { title: '奇门', fits: type => schoolOf(type) === 'qimen' },
  { title: '八字', fits: type => schoolOf(type) === 'bazi' },
  { title: '紫微', fits: type => schoolOf(type) === 'ziwei' },
  { title: '随笔', fits: type => type === QUICK_NOTE },
  { title: '六爻', fits: type => schoolOf(type) === 'liuyao' },
]

/** Types whose pillars follow from the note's moment. */
export const PILLARS_FROM_MOMENT: ReadonlySet<number | null> = new Set([
  0, 2, 3, 4, 10, 13, 20, 21, 30, 32, 33, 34, 40, 41, 42, 43, 44, 45, 999,
])

/** Types that show a date; 11 and 23 are among them, 41 is not. */
export const SHOWS_DATE: ReadonlySet<number | null> = new Set([
  0, 2, 3, 4, 10, 11, 13, 20, 21, 23, 30, 32, 33, 34, 40, 42, 43, 44, 45, 999,
])
