/** What the old books say of one palace: its spirits, its general, and its branches and hidden stem. */
import { branchIndex, MONTH_GENERAL_NAMES, type Table } from '../../calendar'
import { GENERAL_NAMES, ShenSha } from '../../engines/liuren'
import { type Line, Paragraphs, type ReferenceTab, type Run, Runs, showReferences, sign } from '../frame'
import type { LiurenChart } from './chart'
import styles from './palace-help.module.css'
import type { Palace } from './palaces'
import { bold, general } from './signs'
import { spiritsAt } from './spirits'
import { type PalaceTexts, palaceTexts } from './texts'

const ASPECTS = ['spirits', 'general', 'heaven', 'earth', 'stem'] as const
export type PalaceAspect = (typeof ASPECTS)[number]

export function showPalace(chart: LiurenChart, palace: Palace, first: PalaceAspect = 'spirits'): void {
  const { earth, heaven, hiddenStem } = palace
  const fullName = GENERAL_NAMES[palace.general]
  const heading = (text: string): Line => [{ text, isBold: true }]
  const tabs: Readonly<Record<PalaceAspect, ReferenceTab<PalaceTexts>>> = {
    spirits: {
      label: [{ text: '神煞', isBold: true }],
      page: <Paragraphs lines={spiritsAt(chart, heaven).map(name => entry(name, ShenSha.readingOf(name)))} />,
    },
    general: {
      label: [{ ...bold(general(palace.general, true)), text: fullName }],
      page: texts => <Paragraphs lines={entries(texts?.generals[fullName], true)} />,
    },
    heaven: {
      label: tabLabel('天', heaven),
      page: texts => (
        <Paragraphs
          lines={[
            heading(`神将：${MONTH_GENERAL_NAMES[branchIndex(heaven)]}${heaven}`),
            ...entries(texts?.monthGenerals[heaven], true),
          ]}
        />
      ),
    },
    earth: {
      label: tabLabel('地', earth),
      page: texts => <Paragraphs lines={[heading(`地支：${earth}`), ...entries(texts?.branches[earth])]} />,
    },
    stem: {
      label: tabLabel('遁', hiddenStem),
      page:
        hiddenStem === '〇' ? (
          <Paragraphs lines={[heading('遁干：空亡')]} />
        ) : (
          texts => (
            <Paragraphs lines={[heading(`遁干：${hiddenStem}`), ...entries(texts?.stems[hiddenStem])]} />
          )
        ),
    },
  }
  void showReferences<PalaceTexts>({
    title: (
      <>
        <span>{earth}宫</span>
        <span className={styles.heaven}>
          <Runs line={[bold(sign(heaven))]} />
        </span>
      </>
    ),
    tabs: ASPECTS.map(aspect => tabs[aspect]),
    firstTab: ASPECTS.indexOf(first),
    load: palaceTexts,
  })
}

const tabLabel = (prefix: string, text: string): Run[] => [
  { text: `${prefix}:`, color: 'label' },
  bold(sign(text)),
]

const entry = (title: string, text: string): Line => [{ text: `${title}：`, isBold: true }, { text }]

const entries = (topics: Table = {}, onlyKnown = false): Line[] =>
  Object.entries(topics)
    .filter(([, text]) => text || !onlyKnown)
    .map(([title, text]) => entry(title, text))
