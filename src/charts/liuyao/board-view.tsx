/** The board: date and pillars, spirits, the hexagram with its changed one, the people and the question. */
import { useMemo } from 'react'
import { PeopleLines, peopleOf, QuestionLine, Runs } from '../frame'
import { hexagramTitle, type LineRow, type LineSigns, lineRows, pillarSigns, spiritRows } from './board'
import styles from './board-view.module.css'
import type { LiuYaoProps } from './options'

export function LiuYaoBoard({ chart, switches, layoutIndex, view }: LiuYaoProps) {
  const { reading, isTrueSolar, method } = chart
  const { note, saver } = view
  const showHidden = switches.lyShowFuShenView
  const rows = useMemo(() => lineRows(reading, showHidden), [reading, showHidden])
  const dayVoid = reading.baZiXunKong[2]
  return (
    <div className={styles.board} data-plain={!switches.lyShowWXColor || undefined}>
      <div className={styles.date}>
        <span>
          {note.getDateStr({ format: 2 })}
          {isTrueSolar && ' (真太阳)'}
        </span>
        <b>{method}起课</b>
      </div>
      <div className={styles.pillars}>
        {reading.baZi.map((pillar, index) => (
          <b key={index}>
            <Runs line={pillarSigns(pillar)} />
          </b>
        ))}
        <span>(旬空: {dayVoid})</span>
      </div>
      <div className={styles.spirits}>
        {spiritRows(reading).map((row, index) => (
          <div key={index}>
            {row.map((line, place) => (
              <span key={place}>
                <Runs line={line} />
              </span>
            ))}
          </div>
        ))}
      </div>
      <div className={styles.lines} data-hidden-lines={showHidden || undefined} data-layout={layoutIndex + 1}>
        <div data-row="日月">
          <div>
            <span>{reading.monthZhi}月</span> <span>{reading.dayGanZhi}日</span>
          </div>
          <div>旬空: {dayVoid}</div>
        </div>
        <div data-row="卦名">
          <div>{hexagramTitle(reading.benGua)}</div>
          <div>{hexagramTitle(reading.bianGua)}</div>
        </div>
        {rows.map((row, index) => (
          <LineCells key={index} line={6 - index} row={row} isChangedFirst={layoutIndex === 0} />
        ))}
      </div>
      <div className={styles.people}>
        <PeopleLines people={peopleOf(note).filter(({ birthday }) => birthday)} />
      </div>
      <div className={styles.question}>
        <QuestionLine saver={saver} />
      </div>
    </div>
  )
}

/** The second layout has the bars of the changed lines at the right, with their own 世 and 应. */
function LineCells(props: {
  readonly line: number
  readonly row: LineRow
  readonly isChangedFirst: boolean
}) {
  const { row, isChangedFirst } = props
  const { god, hidden, main, moving, changed } = row
  return (
    <div data-row={`${props.line}爻`}>
      <div>
        <Runs line={[god]} />
      </div>
      <div className={styles.hidden}>{hidden}</div>
      <div>
        <Signs line={main} />
        <Bar isYang={main.isYang} />
      </div>
      <div>{main.mark}</div>
      <div>{moving}</div>
      <div>{moving && '→'}</div>
      <div>
        {isChangedFirst && <Bar isYang={changed.isYang} />}
        <Signs line={changed} />
        {!isChangedFirst && (
          <>
            <Bar isYang={changed.isYang} />
            <span className={styles.mark}>{changed.mark}</span>
          </>
        )}
      </div>
    </div>
  )
}

const Signs = ({ line }: { readonly line: LineSigns }) => (
  <span className={styles.signs}>
    <Runs line={line.signs} />
  </span>
)

const Bar = ({ isYang }: { readonly isYang: boolean }) => (
  <span
    className={styles.bar}
    role="img"
    aria-label={isYang ? '阳爻' : '阴爻'}
    data-yang={isYang || undefined}
  />
)
