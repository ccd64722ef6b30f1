/** The folding header above the table of pillars, and the summary with its controls below it. */
import { DownOutline, UpOutline } from 'antd-mobile-icons'
import { memo } from 'react'
import { Segments } from '../../ui'
import { Runs, useNoteText } from '../frame'
import styles from './header-view.module.css'
import { TODAY } from './luck'
import type { BaziProps } from './options'
import { birthLines, dateLine, elementsLine, luckStartLine, palacesLine, personLine } from './texts'

type Props = Pick<BaziProps, 'chart' | 'view'>

export const HeaderView = memo(({ chart, view, folded }: Props & { readonly folded: boolean }) => {
  const name = useNoteText(view.saver, 'name')
  const lines = [personLine(name, chart), dateLine(view.note, chart)]
  if (!folded) lines.push(...birthLines(view.note, chart))
  return (
    <button
      type="button"
      className={styles.header}
      aria-expanded={!folded}
      onClick={() => view.choose({ headerFolded: !folded })}
    >
      <span className={styles.lines}>
        {lines.map(line => (
          <span key={line}>{line}</span>
        ))}
      </span>
      {folded ? <DownOutline /> : <UpOutline />}
    </button>
  )
})

const SEGMENTS = ['默认', '四柱']

export const SummaryView = memo(({ chart, view, hideLiuYun }: Props & { readonly hideLiuYun: boolean }) => (
  <div className={styles.summary}>
    <div className={styles.lines}>
      <span>{palacesLine(chart)}</span>
      <span>{luckStartLine(chart)}</span>
      <span className={styles.elements}>
        <Runs line={elementsLine(chart)} />
      </span>
    </div>
    <div className={styles.controls}>
      <Segments
        options={SEGMENTS}
        value={SEGMENTS[hideLiuYun ? 1 : 0]}
        onChange={value => view.turn('bzIsHideLiuYun', value === SEGMENTS[1])}
      />
      <button type="button" className={styles.today} onClick={() => view.choose(TODAY)}>
        今
      </button>
    </div>
  </div>
))
