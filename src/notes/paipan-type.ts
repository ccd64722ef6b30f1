/**
 * The chart types that `PaipanType` codes: the tens name the school, the units the way in which the moment was
 * entered. Beside the schools stand three kinds of notes without a chart.
 */
import { SCHOOL_CODES, SCHOOLS, schoolOf } from './schools'

export const QUICK_NOTE = 999
export const DAY_SELECTION = 1000
export const PHENOLOGY = 1001

export interface NoteTypeFilter {
  /** `SearchParam.noteType` */
  readonly code: number
  readonly label: string
  readonly fits: (type: number | null) => boolean
}

/** What the notes list can be filtered by, in the order in which the search field offers it. */
export const NOTE_TYPE_FILTERS: readonly NoteTypeFilter[] = [
  ...SCHOOL_CODES.map(school => ({
    code: SCHOOLS[school].noteType,
    label: SCHOOLS[school].name,
    fits: (type: number | null) => schoolOf(type) === school,
  })),
  { code: 4, label: '随笔', fits: type => type === QUICK_NOTE },
]

/** Types whose pillars follow from the note's moment. */
export const PILLARS_FROM_MOMENT: ReadonlySet<number | null> = new Set([
  0, 2, 3, 4, 10, 13, 20, 21, 23, 30, 32, 33, 34, 40, 41, 42, 43, 44, 45, 999,
])

/** Types that show a date; 11 and 23 are among them, 41 is not. */
export const SHOWS_DATE: ReadonlySet<number | null> = new Set([
  0, 2, 3, 4, 10, 11, 13, 20, 21, 23, 30, 32, 33, 34, 40, 42, 43, 44, 45, 999,
])
