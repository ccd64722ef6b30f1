/** The calendar page: a month or a week with lunar days, terms, festivals and holidays, above the day's almanac. */
import { DownOutline, UpOutline } from 'antd-mobile-icons'
import { useMemo } from 'react'
import { dateOfDayNumber, loadAlmanac, loadPentads, type Table } from '../../calendar'
import { LoadedView, useLoaded } from '../../ui'
import { useMinute } from '../minute'
import styles from './calendar.module.css'
import { CalendarHeader } from './calendar-header'
import { dayOf, isAt, useCalendarState } from './calendar-state'
import { CalendarTable, heightOf } from './calendar-table'
import { getEventsForDay } from './day-events'
import { DayPanel } from './day-panel'
import { useSlide } from './use-slide'

/**
 * Kept outside the component so that a calendar opened again has its pentads in the first render
 * instead of waiting for the promise.
 */
let loadedPentads: Table | undefined

/** The texts behind a day: the almanac, which also knows the holidays, and the pentads. */
async function loadTexts(): Promise<Table> {
  // Both load side by side, and the result comes only when both are there. Pentads that are
  // present therefore also vouch for the almanac, on which knowsHolidays and getEventsForDay rely.
  const [pentads] = await Promise.all([loadPentads(), loadAlmanac()])
  loadedPentads = pentads
  return pentads
}

export function CalendarWidget() {
  const now = useMinute()
  const today = dayOf(now)
  const { state, goTo, turnTo, goToMonth, changeFormat } = useCalendarState(today)
  const { calendarFormat, selectedDay } = state
  // The header follows the day in focus, so it changes with each turned page even though the
  // selected day stays.
  const shown = dateOfDayNumber(state.focusedDay)
  const texts = useLoaded(loadTexts)
  const pentads = loadedPentads ?? texts.data
  // The later spread wins: year, month and day come from the selected day, the time from now. With
  // 17 December selected at 10:30, the entries are those of 17 December, 10:30. Without pentads
  // there are no events yet.
  const events = useMemo(
    () => pentads && getEventsForDay({ ...now, ...dateOfDayNumber(selectedDay) }, pentads),
    [now, selectedDay, pentads],
  )
  const { drawn, above, below } = useSlide(heightOf(state))
  const isWeek = calendarFormat === 'week'
  // The day compared is the selected one itself, so only its visibility counts: with 15 March
  // selected and April in view, the panel gets '3月'.
  const month = isAt(state, selectedDay) ? undefined : `${dateOfDayNumber(selectedDay).month}月`

  return (
    <div className={styles.page}>
      <div className={styles.column}>
        <CalendarHeader
          year={shown.year}
          month={shown.month}
          showTodayButton={!isAt(state, today)}
          onTodayTap={() => goTo(today)}
          onMonthPicked={goToMonth}
        />
        <CalendarTable
          element={above}
          height={drawn}
          state={state}
          today={today}
          knowsHolidays={pentads !== undefined}
          onSelected={goTo}
          onTurned={turnTo}
          onFormatChanged={changeFormat}
        />
        <div ref={below} className={styles.below}>
          <button
            type="button"
            className={styles.format}
            aria-label={isWeek ? '展开为月' : '收起为周'}
            onClick={() => changeFormat(isWeek ? 'month' : 'week')}
          >
            {isWeek ? <DownOutline /> : <UpOutline />}
          </button>
          <LoadedView data={events} failure={texts.failure} onRetry={texts.reload}>
            {list => <DayPanel events={list} month={month} />}
          </LoadedView>
        </div>
      </div>
    </div>
  )
}
