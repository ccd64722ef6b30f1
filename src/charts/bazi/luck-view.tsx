/** The luck panel: strips of cycles, years, months and days, each opened by a tap in the one above. */
import { memo, type ReactNode, useLayoutEffect, useMemo, useRef } from 'react'
import { device } from '../../platform'
import { Runs, sign } from '../frame'
import { type LuckSelection, resolveSelection, tapOn } from './luck'
import styles from './luck-view.module.css'
import type { BaziProps } from './options'
import { cycleCells, dayCells, type LuckCell, type LuckPillar, monthCells, yearCells } from './strips'

interface Props extends Pick<BaziProps, 'chart' | 'view'> {
  readonly selection: LuckSelection
  /** All years of all cycles stand in one grid. */
  readonly allLiunian: boolean
}

export function BaziLiuYunView({ chart, view, selection, allLiunian }: Props) {
  const { selectedDayunId, selectedLiunianId, selectedLiuyueId, selectedLiuriId } = selection
  const year = chart.luck.cycles[selectedDayunId].years[selectedLiunianId]
  const cycles = useMemo(() => cycleCells(chart), [chart])
  const years = useMemo(() => yearCells(chart, selectedDayunId), [chart, selectedDayunId])
  const months = useMemo(() => monthCells(chart, year, allLiunian), [chart, year, allLiunian])
  const days = useMemo(
    () => (selectedLiuyueId < 0 ? undefined : dayCells(chart, year, selectedLiuyueId, allLiunian)),
    [chart, year, selectedLiuyueId, allLiunian],
  )
  const taps = useMemo(() => tapsOf(view), [view])
  return (
    <div className={styles.panel}>
      <Band
        label="大运"
        control={
          <button
            type="button"
            role="switch"
            className={styles.switch}
            aria-checked={allLiunian}
            aria-label="全部流年"
            onClick={() => view.turn('bzIsAllLiunian')}
          />
        }
      >
        <LiuyunTableView kind="cycle" cells={cycles} selected={selectedDayunId} onTap={taps.cycle} />
      </Band>
      {allLiunian ? (
        <Band label="流年">
          <YearGrid chart={chart} cycle={selectedDayunId} selected={selectedLiunianId} onTap={taps.year} />
        </Band>
      ) : (
        <Band label="流年" control={<span className={styles.minorLabel}>小运</span>}>
          <LiuyunTableView kind="year" cells={years} selected={selectedLiunianId} onTap={taps.year} />
        </Band>
      )}
      <Band label="流月">
        <LiuyunTableView kind="month" cells={months} selected={selectedLiuyueId} onTap={taps.month} />
      </Band>
      {days && (
        <Band label="流日">
          <LiuyunTableView kind="day" cells={days} selected={selectedLiuriId} onTap={taps.day} />
        </Band>
      )}
    </div>
  )
}

type Tap = (index: number, cycle?: number) => void

/** The taps start from what is shown, which today's cycle and year may have filled in. */
function tapsOf(view: Props['view']): Record<keyof typeof tapOn, Tap> {
  const tap =
    (select: (selection: LuckSelection, index: number, cycle?: number) => LuckSelection): Tap =>
    (index, cycle) => {
      const { chart, choices } = view.state
      if (!chart) return
      view.choose(select(resolveSelection(chart.luck, choices, device().clock.civil()), index, cycle))
    }
  return { cycle: tap(tapOn.cycle), year: tap(tapOn.year), month: tap(tapOn.month), day: tap(tapOn.day) }
}

function Band(props: { readonly label: string; readonly control?: ReactNode; readonly children: ReactNode }) {
  return (
    <div className={styles.band}>
      <div className={styles.label}>
        <span>{props.label}</span>
        {props.control}
      </div>
      {props.children}
    </div>
  )
}

interface TableProps {
  readonly kind: keyof typeof tapOn
  readonly cells: readonly LuckCell[]
  readonly selected: number
  readonly onTap: Tap
}

/** One row that scrolls sideways. With another beginning it opens at its left end; its cells are used again. */
const LiuyunTableView = memo(({ kind, cells, selected, onTap }: TableProps) => {
  const strip = useRef<HTMLDivElement>(null)
  const shown = useRef('')
  const beginning = cells[0].captions.join()
  useLayoutEffect(() => {
    if (shown.current && shown.current !== beginning) strip.current!.scrollLeft = 0
    shown.current = beginning
  }, [beginning])
  return (
    <div ref={strip} className={styles.strip} data-kind={kind}>
      {cells.map((cell, index) => (
        <Cell key={index} cell={cell} index={index} isSelected={index === selected} onTap={onTap} />
      ))}
    </div>
  )
})

interface CellProps extends Pick<TableProps, 'onTap'> {
  readonly cell: LuckCell
  readonly index: number
  readonly isSelected: boolean
}

const Cell = memo(({ cell, index, isSelected, onTap }: CellProps) => (
  <button type="button" className={styles.cell} aria-pressed={isSelected} onClick={() => onTap(index)}>
    {cell.captions.map((caption, line) => (
      <span key={line} className={styles.caption}>
        {caption}
      </span>
    ))}
    {cell.pillar ? <PillarView {...cell} /> : <span className={styles.childhood}>童限</span>}
    {cell.minorLuck && <MinorLuck {...cell.minorLuck} />}
  </button>
))

const PillarView = ({ pillar, gods }: LuckPillar) =>
  [...pillar].map((character, place) => (
    <span key={place} className={styles.sign}>
      <Runs line={[sign(character)]} />
      {gods && <small>{gods[place]}</small>}
    </span>
  ))

const MinorLuck = ({ pillar, gods }: LuckPillar) => (
  <span className={styles.minorLuck}>
    <span className={styles.sign}>
      <Runs line={[...pillar].map(sign)} />
    </span>
    <small>{gods?.join(' ')}</small>
  </span>
)

/** A column for each cycle, a row for each of its years. */
const YearGrid = memo(
  ({
    chart,
    cycle,
    selected,
    onTap,
  }: Pick<Props, 'chart'> & Omit<TableProps, 'kind' | 'cells'> & { readonly cycle: number }) => (
    <div className={styles.strip} data-kind="grid">
      {chart.luck.cycles.map(({ years }, column) => (
        <div key={column} className={styles.column}>
          {years.map(({ pillar }, row) => (
            <button
              key={row}
              type="button"
              aria-pressed={column === cycle && row === selected}
              onClick={() => onTap(row, column)}
            >
              <Runs line={[...pillar].map(sign)} />
            </button>
          ))}
        </div>
      ))}
    </div>
  ),
)
