/** The classical texts on a lesson as lines, with what deserves a bold letter. */
import type { Line } from '../../frame'
import type { LiurenChart } from '../chart'
import type { DayTexts, LRZZData } from '../texts'

const FIELDS = {
  课名: 'keming',
  课体: 'keti',
  课义: 'keyi',
  解曰: 'jiepan',
  断曰: 'duanyu',
  毕法云: 'bifayun',
} as const

const titled = (title: string, text: string): Line => [{ text: `${title}：`, isBold: true }, { text }]

export const commentaryLines = (lesson: LRZZData): Line[] => [
  ...Object.entries(FIELDS).map(([title, field]) => titled(title, lesson[field])),
  titled('分类占', ''),
  ...lesson.fenleizhan.split('|').map(text => [{ text }]),
]

const BOOK = '依《大六壬集应钤》（明·黄宾廷）体例，辑自明刊《六壬大全》'

export const bookLines = ({ intro, jieshi }: LRZZData): Line[] => [
  [{ text: BOOK, isBold: true }],
  [{ text: intro, isBold: true }],
  ...jieshi
    .split('\n')
    .filter(Boolean)
    .map(text => [{ text }]),
]

/** Words that open a commentary; of several in a paragraph the first of this list is marked. */
const MARKERS = '正议 案验 附议 邵彦和曰 王牧夫曰 陈公献曰 郭御青曰 徐次宾曰 断曰'.split(' ')

export interface CaseTexts {
  readonly title: string
  readonly diagram: string
  readonly commentary: readonly Line[]
}

/** The cases of the same lesson, whatever their generals. */
export const casesOf = ({ cases }: DayTexts, { lesson }: LiurenChart): CaseTexts[] =>
  cases
    .filter(({ upper }) => upper === lesson.upper)
    .map(({ title, diagram, interpretation }, index) => ({
      title: `${index + 1}. ${title.replace(/[（）]/g, '')}`,
      diagram: diagram.join('\n'),
      commentary: interpretation.map(markedLine),
    }))

function markedLine(text: string): Line {
  const marker = MARKERS.find(word => text.includes(word))
  if (!marker) return [{ text }]
  const place = text.indexOf(marker)
  return [
    { text: text.slice(0, place) },
    { text: marker, isBold: true },
    { text: text.slice(place + marker.length) },
  ]
}
