import { afterAll, describe, expect, it } from 'vitest'
import { parseIsoText } from '../../calendar'
import { OrderStatisticsData } from '../../servers'
import { barHeights, daysWithin, hasRoomFor, type PeriodName, periodOf, totalsOf } from './order-figures'

const zone = process.env.TZ
afterAll(() => {
  process.env.TZ = zone
})

describe.each(['Asia/Shanghai', 'America/Los_Angeles', 'Pacific/Kiritimati'])('in %s', timeZone => {
  process.env.TZ = timeZone
  const day = (text: string, order_count = 1, total_amount = 0) =>
    OrderStatisticsData.fromJson({ day: text, order_count, total_amount })

  it.each<[PeriodName, string, string, string]>([
    ['本月', '2024-05-15T10:00:00', '2024-05-01', '2024-05-15'],
    ['7天', '2024-05-15T00:00:00', '2024-05-09', '2024-05-15'],
    ['7天', '2024-05-15T23:59:59', '2024-05-09', '2024-05-15'],
    ['30天', '2024-03-01T08:00:00', '2024-02-01', '2024-03-01'],
    ['90天', '2025-01-01T08:00:00', '2024-10-04', '2025-01-01'],
  ])('%s at %s goes from %s to %s', (name, now, start, end) => {
    process.env.TZ = timeZone
    expect(periodOf(name, parseIsoText(now)!)).toEqual({ start, end })
  })

  it('keeps the days of the period with both its ends, the newest first', () => {
    process.env.TZ = timeZone
    const days = ['2024-02-29', '2024-03-01T00:00:00+08:00', '2024-03-03', '2024-03-02', '2024-03-04', 'none']
    const kept = daysWithin(
      days.map(text => day(text)),
      { start: '2024-03-01', end: '2024-03-03' },
    )
    expect(kept.map(entry => entry.day)).toEqual(['2024-03-03', '2024-03-02', '2024-03-01'])
  })
})

it('sums, averages and heights of bars', () => {
  const days = [
    { orderCount: 3, totalAmount: 30 },
    { orderCount: 1, totalAmount: 12.4 },
  ]
  expect(totalsOf(days)).toEqual({ orders: 4, amount: 42.4, average: 10.6 })
  expect(barHeights(days)).toEqual([120, 40])
  const none = [{ orderCount: 0, totalAmount: 0 }]
  expect([totalsOf(none).average, barHeights(none)[0]]).toEqual([0, 0])
  expect([hasRoomFor(12, 20, 60), hasRoomFor(12, 12, 60), hasRoomFor(1, 20, 10)]).toEqual([
    true,
    false,
    false,
  ])
})
