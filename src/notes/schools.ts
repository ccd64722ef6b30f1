/** The five schools of charts. Whatever tells one from another, apart from its engine and its screens, stands here once. */

interface SchoolFacts {
  readonly name: string
  /** Of its badge in the notes list. */
  readonly color: string
  /** Its code in `SearchParam.noteType`. */
  readonly noteType: number
  /** What `reportUsage` reports when a chart is cast. */
  readonly usageEvent: number
  /** The chart is that of a birth: it has a person's name and sex in place of a question and the people it concerns. */
  readonly isNatalChart: boolean
}

/** The preferences where its form remembers a place and a notebook, and where the last chat about a chart is cached. */
const keys = <Prefix extends string>(prefix: Prefix) => ({
  sunDateCityKey: `${prefix}SunDateCityKey` as const,
  groupSelectedItemKey: `${prefix}GroupSelectedItem` as const,
  lastChatKey: `${prefix.toUpperCase()}_LAST_CHAT_ID` as const,
})

/** In the order in which menus and tabs offer them. */
export const SCHOOLS = {
  liuren: {
    name: '六壬',
    color: '#000000',
    noteType: 0,
    usageEvent: 2,
    isNatalChart: false,
    ...keys('lr'),
  },
  qimen: {
    name: '奇门',
    color: '#F85349',
    noteType: 1,
    usageEvent: 3,
    isNatalChart: false,
    ...keys('qm'),
  },
  bazi: {
    name: '八字',
    color: '#56B364',
    noteType: 2,
    usageEvent: 4,
    isNatalChart: true,
    ...keys('bz'),
  },
  ziwei: {
    name: '紫微',
    color: '#8A2BE2',
    noteType: 3,
    // The same as for a chart of Bazi.
    usageEvent: 4,
    isNatalChart: true,
    ...keys('zw'),
  },
  liuyao: {
    name: '六爻',
    color: '#516AD1',
    noteType: 5,
    usageEvent: 9,
    isNatalChart: false,
    ...keys('ly'),
  },
} satisfies Readonly<Record<string, SchoolFacts>>

export type School = keyof typeof SCHOOLS

export const SCHOOL_CODES = Object.keys(SCHOOLS) as readonly School[]
