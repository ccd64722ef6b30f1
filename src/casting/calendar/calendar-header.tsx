/** The head of the calendar: the month shown, the way to another one and back to today, and the weekdays. */
import { DownFill } from 'antd-mobile-icons'
import { memo } from 'react'
import { PickHelper } from '../pickers'
import styles from './calendar.module.css'

const FIRST_YEAR = 2000
const MONTHS = Array.from({ length: 12 }, (_, i) => ({ text: `${i + 1}月` }))
const YEARS = Array.from({ length: 101 }, (_, i) => ({ text: `${FIRST_YEAR + i}年`, children: MONTHS }))

export const CalendarHeader = memo(function CalendarHeader(props: {
  readonly year: number
  readonly month: number
  readonly showTodayButton: boolean
  readonly onTodayTap: () => void
  readonly onMonthPicked: (year: number, month: number) => void
}) {
  const { year, month } = props
  const pickMonth = async () => {
    const picked = await PickHelper.openModalPicker(YEARS, {
      title: '选择年月',
      selecteds: [year - FIRST_YEAR, month - 1],
      labels: ['年', '月'],
    })
    if (picked) props.onMonthPicked(FIRST_YEAR + picked[0]!, picked[1]! + 1)
  }
  return (
    <header className={styles.header}>
      <div className={styles.bar}>
        <button type="button" className={styles.title} onClick={() => void pickMonth()}>
          {year}年{month}月
          <DownFill />
        </button>
        {props.showTodayButton && (
          <button type="button" className={styles.today} aria-label="今天" onClick={props.onTodayTap}>
            <span>今</span>
          </button>
        )}
      </div>
      <div className={styles.weekdays} aria-hidden>
        {[...'一二三四五六日'].map(weekday => (
          <span key={weekday}>{weekday}</span>
        ))}
      </div>
    </header>
  )
})
