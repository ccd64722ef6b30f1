/** The month or week of the calendar: its days, the swipe to the next one, and the fold between month and week. */
import { type CSSProperties, memo, type Ref, useLayoutEffect, useMemo, useRef, useState } from 'react'
import styles from './calendar.module.css'
import { type CalendarState, pageOf } from './calendar-state'
import { type CalendarFormat, cellsOf, type DayCell, FIRST_DAY, LAST_DAY, PAGES } from './pages'
import { TurningPages } from './turning-pages'
import { slideMotion } from './use-slide'

const ROW_HEIGHT = 60

/**
 * The height follows calendarFormat, not what is still drawn: a month page of 42 days has 6 rows
 * and gives 360 pixels, a week gives 60.
 */
export const heightOf = (state: CalendarState): number =>
  (PAGES[state.calendarFormat].daysOf(pageOf(state)).length / 7) * ROW_HEIGHT

export function CalendarTable(props: {
  readonly element: Ref<HTMLDivElement>
  readonly height: number
  readonly state: CalendarState
  readonly today: number
  readonly knowsHolidays: boolean
  readonly onSelected: (day: number) => void
  readonly onTurned: (page: number) => void
  readonly onFormatChanged: (format: CalendarFormat) => void
}) {
  const { state, today, knowsHolidays } = props
  const { calendarFormat, focusedDay, selectedDay } = state
  // While a month folds, drawn is still 'month' although calendarFormat is already 'week'. Page
  // numbers below are therefore reckoned with drawn, and the pages are inert as long as the two
  // differ.
  const { drawn, lifted } = useFold(calendarFormat, focusedDay)
  const page = PAGES[drawn].pageOf(focusedDay)
  const month = PAGES.month.pageOf(focusedDay)

  // One handler serves clicks and Enter for all cells. closest() climbs from whatever was hit,
  // such as the small text of a long name, to its cell; blanks and cells marked aria-disabled
  // match nothing, so no day outside FIRST_DAY to LAST_DAY is reported.
  const select = (target: EventTarget): void => {
    const cell = (target as HTMLElement).closest<HTMLElement>('[data-day]:not([aria-disabled])')
    if (cell) props.onSelected(Number(cell.dataset.day))
  }

  return (
    <div
      ref={props.element}
      className={styles.table}
      style={{ height: props.height, '--row': `${ROW_HEIGHT}px` } as CSSProperties}
      data-format={calendarFormat}
      onClick={event => select(event.target)}
      onKeyDown={event => event.key === 'Enter' && select(event.target)}
    >
      <div ref={lifted} inert={drawn !== calendarFormat}>
        <TurningPages
          key={drawn}
          page={page}
          first={PAGES[drawn].pageOf(FIRST_DAY)}
          last={PAGES[drawn].pageOf(LAST_DAY)}
          onTurned={props.onTurned}
          foldsBy={drawn === 'month' ? 'up' : 'down'}
          onFold={() => props.onFormatChanged(drawn === 'month' ? 'week' : 'month')}
        >
          {each => (
            <CalendarPage
              format={drawn}
              page={each}
              // What is not on the page does not draw it anew.
              selected={PAGES[drawn].pageOf(selectedDay) === each ? selectedDay : undefined}
              today={PAGES[drawn].pageOf(today) === each ? today : undefined}
              month={drawn === 'week' && each === page ? month : undefined}
              knowsHolidays={knowsHolidays}
            />
          )}
        </TurningPages>
      </div>
    </div>
  )
}

/**
 * A month folds up to its week in view and unfolds again. The month stays drawn until it is folded, with that week
 * moving to the top.
 */
function useFold(format: CalendarFormat, focusedDay: number) {
  const [drawn, setDrawn] = useState(format)
  // Unfolding switches to the month during the render itself, since its rows must exist before
  // they can slide down. Once drawn is 'month' the condition fails, so this doesn't loop.
  if (format === 'month' && drawn === 'week') setDrawn('month')
  const lifted = useRef<HTMLDivElement>(null)
  const shownFormat = useRef(format)
  // Held in a ref so that the effect below reads the current day without running again whenever
  // the day changes.
  const latestDay = useRef(focusedDay)
  latestDay.current = focusedDay

  useLayoutEffect(() => {
    // On the first run the format is unchanged, so a calendar that has just opened doesn't
    // animate.
    if (shownFormat.current === format) return
    shownFormat.current = format
    const days = PAGES.month.daysOf(PAGES.month.pageOf(latestDay.current))
    // A day at index 17 lies in row 2, so the month rises by 120 pixels and that row ends at the
    // top.
    const row = Math.floor(days.indexOf(latestDay.current) / 7)
    const ends = [{ transform: 'none' }, { transform: `translateY(${-row * ROW_HEIGHT}px)` }]
    // A fold runs from rest to lifted; reversed, the month begins lifted and comes down to rest.
    const fold = lifted.current!.animate(format === 'week' ? ends : ends.reverse(), {
      ...slideMotion(),
      fill: 'both',
    })
    // A cancelled animation doesn't finish, so a fold that is interrupted by unfolding leaves the
    // month drawn.
    fold.onfinish = () => setDrawn(format)
    return () => fold.cancel()
  }, [format])
  // Before the week alone is seen, nothing may be lifted any more.
  useLayoutEffect(() => {
    // The fold's fill keeps its last transform after the end, which would shift the single row of
    // the week upwards by as much as the month was lifted.
    if (drawn === 'week') for (const fold of lifted.current!.getAnimations()) fold.cancel()
  }, [drawn])
  return { drawn, lifted }
}

/** A page is one text for each day, so that a phone lays out a new month within a frame. */
const CalendarPage = memo(function CalendarPage(props: {
  readonly format: CalendarFormat
  readonly page: number
  readonly selected: number | undefined
  readonly today: number | undefined
  /** Days of other months than this one stand back. */
  readonly month: number | undefined
  readonly knowsHolidays: boolean
}) {
  const { format, page, knowsHolidays, selected, today, month } = props
  // knowsHolidays is among the keys so that the cells are made anew once holidays are known; a new
  // selection or a new today reuses them.
  const cells = useMemo(() => cellsOf(format, page, knowsHolidays), [format, page, knowsHolidays])
  // The order decides: today gets no kind even when earth rules, and 'outside' goes before
  // 'earth'. With 1 March 2026 in focus, the week from 23 February has six days outside the month.
  const kindOf = ({ day, isEarthDay }: DayCell): string | undefined => {
    if (day === today) return undefined
    if (month !== undefined && PAGES.month.pageOf(day) !== month) return 'outside'
    return isEarthDay ? 'earth' : undefined
  }
  return (
    <div className={styles.grid}>
      {cells.map((cell, i) =>
        cell ? (
          <div
            key={i}
            role="button"
            tabIndex={0}
            className={styles.day}
            data-day={cell.day}
            data-kind={kindOf(cell)}
            data-special={cell.isHighlighted || undefined}
            data-holiday={cell.holiday}
            aria-label={`${cell.year}年${cell.month}月${cell.dayOfMonth}日 ${cell.name}`}
            aria-pressed={cell.day === selected}
            aria-current={cell.day === today ? 'date' : undefined}
            aria-disabled={cell.day < FIRST_DAY || cell.day > LAST_DAY || undefined}
          >
            {`${cell.dayOfMonth}\n`}
            {cell.name.length > 3 ? <small>{cell.name}</small> : cell.name}
            {`\n${cell.pillar}`}
          </div>
        ) : (
          <i key={i} />
        ),
      )}
    </div>
  )
})
