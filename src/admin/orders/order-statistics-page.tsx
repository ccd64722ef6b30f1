/** The orders of a period, day by day: sums, a chart and a table. */
import { CalendarPicker } from 'antd-mobile'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { addDays, dateText } from '../../calendar'
import { device } from '../../platform'
import { APIServer, type OrderStatisticsData } from '../../servers'
import { LoadedView, useLoaded } from '../../ui'
import { ConsolePage } from '../console-page'
import {
  barHeights,
  daysWithin,
  hasRoomFor,
  PERIODS,
  type Period,
  type PeriodName,
  periodOf,
  totalsOf,
  yuan,
} from './order-figures'
import styles from './order-statistics.module.css'

const CUSTOM = '自定义'

export function OrderStatisticsPage() {
  const [name, setName] = useState<PeriodName | typeof CUSTOM>('本月')
  const [period, setPeriod] = useState<Period>(() => periodOf('本月', device().clock.civil()))
  const [isChoosing, setChoosing] = useState(false)
  const { start, end } = period
  const days = useLoaded(
    async () => daysWithin(await APIServer.adminOrderStatisticsByDay(start, end), period),
    [start, end],
  )
  const select = (chosen: PeriodName | typeof CUSTOM) => {
    setName(chosen)
    if (chosen === CUSTOM) {
      setChoosing(true)
      return
    }
    const next = periodOf(chosen, device().clock.civil())
    setPeriod(next)
    if (next.start === start && next.end === end) void days.reload()
  }
  return (
    <ConsolePage title="订单统计">
      <div className={styles.periods}>
        {[...PERIODS, CUSTOM].map(label => (
          <button
            key={label}
            type="button"
            aria-pressed={label === name}
            onClick={() => select(label as PeriodName)}
          >
            {label}
          </button>
        ))}
      </div>
      <p className={styles.range}>
        {start} 至 {end}
      </p>
      <LoadedView {...days} onRetry={days.reload} empty="暂无数据">
        {data => <Statistics days={data} />}
      </LoadedView>
      <RangePicker
        visible={isChoosing}
        period={period}
        onClose={() => setChoosing(false)}
        onChosen={setPeriod}
      />
    </ConsolePage>
  )
}

const LONGEST = 365

function RangePicker(props: {
  readonly visible: boolean
  readonly period: Period
  readonly onClose: () => void
  readonly onChosen: (period: Period) => void
}) {
  const today = device().clock.civil()
  const dateOf = (text: string) => {
    const [year, month, day] = text.split('-').map(Number)
    return new Date(year!, month! - 1, day)
  }
  /** Of the picker's dates only the calendar day is taken. */
  const textOf = (date: Date) =>
    dateText({ year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() })
  return (
    <CalendarPicker
      visible={props.visible}
      selectionMode="range"
      min={dateOf(dateText(addDays(today, -LONGEST)))}
      max={dateOf(dateText(today))}
      defaultValue={[dateOf(props.period.start), dateOf(props.period.end)]}
      onClose={props.onClose}
      onMaskClick={props.onClose}
      onConfirm={range => range && props.onChosen({ start: textOf(range[0]), end: textOf(range[1]) })}
    />
  )
}

function Statistics({ days }: { readonly days: readonly OrderStatisticsData[] }) {
  const { orders, amount, average } = totalsOf(days)
  return (
    <div className={styles.statistics}>
      <div className={styles.cards}>
        <Card label="总订单数" color="#2196F3">
          {orders}
        </Card>
        <Card label="总金额" color="#4CAF50">
          {yuan(amount)}
        </Card>
        <Card label="平均订单" color="#FF9800">
          {yuan(average)}
        </Card>
      </div>
      <Chart days={[...days].reverse()} />
      <section className={styles.box}>
        <h2>详细数据</h2>
        <div className={styles.table}>
          <table>
            <thead>
              <tr>
                {['日期', '订单数', '成交金额', '平均订单'].map(heading => (
                  <th key={heading}>{heading}</th>
                ))}
              </tr>
            </thead>
            <tbody>
              {days.map(day => (
                <tr key={day.day}>
                  <td>{day.day}</td>
                  <td>{day.orderCount}</td>
                  <td>{yuan(day.totalAmount)}</td>
                  <td>{yuan(totalsOf([day]).average)}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      </section>
    </div>
  )
}

const Card = (props: { readonly label: string; readonly color: string; readonly children: ReactNode }) => (
  <div className={styles.box}>
    <span className={styles.label}>
      <i style={{ background: props.color }} />
      {props.label}
    </span>
    <b>{props.children}</b>
  </div>
)

/** The oldest day on the left. */
function Chart({ days }: { readonly days: readonly OrderStatisticsData[] }) {
  const bars = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(0)
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => setWidth(entry!.contentRect.width))
    observer.observe(bars.current!)
    return () => observer.disconnect()
  }, [])
  const heights = barHeights(days)
  const axis = (day: string | undefined) => day?.slice(5).replace('-', '/')
  return (
    <section className={styles.box}>
      <h2>订单趋势</h2>
      <div ref={bars} className={styles.bars}>
        {days.map(({ day, orderCount }, index) => (
          <div key={day} style={{ height: heights[index] }} title={`${day}: ${orderCount}`}>
            {hasRoomFor(orderCount, width / days.length - 2, heights[index]!) && orderCount}
          </div>
        ))}
      </div>
      <div className={styles.axis}>
        <span>{axis(days[0]?.day)}</span>
        <span>{axis(days.at(-1)?.day)}</span>
      </div>
    </section>
  )
}
