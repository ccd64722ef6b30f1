/** The board: header, table of pillars, summary and luck panel. */
import { DownCircleOutline, UpCircleOutline } from 'antd-mobile-icons'
import { type CSSProperties, useMemo } from 'react'
import { device } from '../../platform'
import { useBackgrounds } from '../../ui'
import { DateChangeButton } from '../frame'
import type { BaziProps } from './bazi-widget'
import { boardRows, luckColumns, natalColumns } from './board'
import styles from './board-view.module.css'
import { HeaderView, SummaryView } from './header-view'
import { resolveSelection } from './luck'
import { BaziLiuYunView } from './luck-view'
import { Runs } from './runs'

export function BaziPanView(props: BaziProps) {
  const { chart, switches, choices, view } = props
  const { bgColorAlpha } = useBackgrounds()
  const selection = resolveSelection(chart.luck, choices, device().clock.civil())
  const style = { '--ground-alpha': `${bgColorAlpha / 2.55}%` } as CSSProperties
  return (
    <div className={styles.board} style={style}>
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

function PillarsTable(props: BaziProps & { readonly selection: ReturnType<typeof resolveSelection> }) {
  const { chart, switches, choices, view, selection } = props
  const { showAllShenSha } = choices
  const natal = useMemo(() => natalColumns(chart), [chart])
  const columns = switches.bzIsHideLiuYun ? natal : [...natal, ...luckColumns(chart, selection)]
  const luckStart = columns.length > natal.length ? natal.length : undefined
  return (
    <div className={styles.table} style={{ '--columns': columns.length } as CSSProperties}>
      {boardRows(chart, columns, showAllShenSha).map(({ label, cells }) => (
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
          {cells.map((lines, index) => (
            <div key={index} className={styles.cell} data-luck-start={index === luckStart || undefined}>
              {lines.map((line, place) => (
                <div key={place}>
                  <Runs line={line} />
                </div>
              ))}
            </div>
          ))}
        </div>
      ))}
    </div>
  )
}
