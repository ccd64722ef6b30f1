/** Which day the calendar shows and which one is selected, and what the user's doings make of them. */
import { useState } from 'react'
import { type CivilTime, dayStamp } from '../../calendar'
import { preferences } from '../../local'
import { type CalendarFormat, inMonth, PAGES, withinCalendar } from './pages'

export interface CalendarState {
  /** The day whose month or week is shown. */
  readonly focusedDay: number
  /** The day whose almanac is shown. */
  readonly selectedDay: number
  readonly calendarFormat: CalendarFormat
}

const FORMAT_KEY = 'calendarFormat'

const storedFormat = (): CalendarFormat => (preferences().getInt(FORMAT_KEY) ? 'week' : 'month')

/** The page that is shown. */
export const pageOf = ({ calendarFormat, focusedDay }: CalendarState): number =>
  PAGES[calendarFormat].pageOf(focusedDay)

const isShown = (state: CalendarState, day: number): boolean =>
  PAGES[state.calendarFormat].pageOf(day) === pageOf(state)

export const isAt = (state: CalendarState, day: number): boolean =>
  state.selectedDay === day && isShown(state, day)

const goTo = (state: CalendarState, day: number): CalendarState => ({
  ...state,
  focusedDay: day,
  selectedDay: day,
})

/** Another page comes into view; the selected day stays. */
export const turnTo = (state: CalendarState, page: number): CalendarState => ({
  ...state,
  focusedDay: PAGES[state.calendarFormat].turn(state.focusedDay, page),
})

export const goToMonth = (state: CalendarState, year: number, month: number): CalendarState =>
  goTo(state, inMonth(state.focusedDay, year, month))

/** Of the month in view, the week with the selected day stays. */
export const withFormat = (state: CalendarState, calendarFormat: CalendarFormat): CalendarState => ({
  ...state,
  calendarFormat,
  focusedDay: isShown(state, state.selectedDay) ? state.selectedDay : state.focusedDay,
})

export function useCalendarState(today: number) {
  const [state, setState] = useState<CalendarState>(() => ({
    focusedDay: today,
    selectedDay: today,
    calendarFormat: storedFormat(),
  }))
  // Who left the calendar open at today finds it there the next morning.
  const [lastToday, setLastToday] = useState(today)
  if (today !== lastToday) {
    setLastToday(today)
    if (isAt(state, lastToday)) setState(goTo(state, today))
  }
  return {
    state,
    goTo: (day: number) => setState(before => goTo(before, day)),
    turnTo: (page: number) => setState(before => turnTo(before, page)),
    goToMonth: (year: number, month: number) => setState(before => goToMonth(before, year, month)),
    changeFormat(format: CalendarFormat) {
      preferences().set(FORMAT_KEY, format === 'week' ? 1 : 0)
      setState(before => withFormat(before, format))
    },
  }
}

export const dayOf = (moment: CivilTime): number => withinCalendar(dayStamp(moment))
