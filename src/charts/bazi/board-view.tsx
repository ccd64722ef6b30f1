/** The board: header, table of pillars, summary and luck panel. */
import { DownCircleOutline, UpCircleOutline } from 'antd-mobile-icons'
import { type CSSProperties, memo, useMemo } from 'react'
import { device } from '../../platform'
import { DateChangeButton, Runs } from '../frame'
import { boardRows, luckColumns, natalColumns, type Row } from './board'
import styles from './board-view.module.css'
import { HeaderView, SummaryView } from './header-view'
import { type LuckSelection, resolveSelection } from './luck'
import { BaziLiuYunView } from './luck-view'
import type { BaziProps } from './options'

export function BaziPanView(props: BaziProps) {
  const { chart, switches, choices, view } = props
  const selection = resolveSelection(chart.luck, choices, device().clock.civil())
  return (
    <div className={styles.board}>
      <HeaderView chart={chart} view={view} folded={choices.headerFolded} />
      <PillarsTable {...props} selection={selection} />
      {chart.spiritGroups.length > 0 && (
        <div className={styles.groups}>
          {chart.spiritGroups.map(group => (
            <span key={group}>{group}</span>
          ))}
        </div>
      )}
      {switches.bzShowDateChageButton && <DateChangeButton view={view} />}
      <SummaryView chart={chart} view={view} hideLiuYun={switches.bzIsHideLiuYun} />
      <BaziLiuYunView chart={chart} view={view} selection={selection} allLiunian={switches.bzIsAllLiunian} />
    </div>
  )
}

function PillarsTable(props: BaziProps & { readonly selection: LuckSelection }) {
  const { chart, switches, choices, view, selection } = props
  const { showAllShenSha } = choices
  const natalRows = useMemo(
    () => boardRows(chart, natalColumns(chart), showAllShenSha),
    [chart, showAllShenSha],
  )
  const luck = switches.bzIsHideLiuYun ? [] : luckColumns(chart, selection)
  const luckRows = boardRows(chart, luck, showAllShenSha)
  return (
    <div className={styles.table} style={{ '--columns': 4 + luck.length } as CSSProperties}>
      {natalRows.map(({ label, cells }, row) => (
        <div key={label} className={styles.row} data-row={label}>
          {label === '神煞' ? (
            <button
              type="button"
              className={styles.label}
              aria-expanded={showAllShenSha}
              onClick={() => view.choose({ showAllShenSha: !showAllShenSha })}
            >
              {label}
              {showAllShenSha ? <UpCircleOutline /> : <DownCircleOutline />}
            </button>
          ) : (
            <div className={styles.label}>{label}</div>
          )}
          <Cells cells={cells} />
          <Cells cells={luckRows[row].cells} isLuck />
        </div>
      ))}
    </div>
  )
}

/** The natal cells of a row stay as they are while luck is chosen beside them. */
const Cells = memo(({ cells, isLuck }: Pick<Row, 'cells'> & { readonly isLuck?: boolean }) =>
  cells.map((lines, index) => (
    <div key={index} className={styles.cell} data-starts-luck={(isLuck && index === 0) || undefined}>
      {lines.map((line, place) => (
        <div key={place}>
          <Runs line={line} />
        </div>
      ))}
    </div>
  )),
)
