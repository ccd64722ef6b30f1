import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { landWheels, WheelMotion } from './wheel-motion'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => setTimeout(frame, 16))
  vi.stubGlobal('cancelAnimationFrame', clearTimeout)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function wheelAt(row: number, rows = 100, landed: number[] = []) {
  const wheel = new WheelMotion({ draw: () => undefined, landed: rested => landed.push(rested) })
  wheel.rows = rows
  wheel.place(row)
  return { wheel, landed }
}

test('a fling runs on in its direction and comes to rest on a row, never beyond the ends', () => {
  const { wheel, landed } = wheelAt(50)
  wheel.hold()
  wheel.drag(52.3)
  wheel.release(0.03)
  vi.advanceTimersByTime(3000)
  expect(landed).toHaveLength(1)
  expect(landed[0]).toBeGreaterThan(55)
  expect(wheel.position).toBe(landed[0])

  wheel.hold()
  wheel.drag(130)
  wheel.release(0.2)
  vi.advanceTimersByTime(3000)
  expect(landed[1]).toBe(99)
})

test('a second fling adds to the first, one against it does not', () => {
  const way = (second: number): number => {
    const { wheel } = wheelAt(500, 1000)
    wheel.hold()
    wheel.release(0.04)
    vi.advanceTimersByTime(100)
    wheel.hold()
    const from = wheel.position
    wheel.release(second)
    vi.advanceTimersByTime(3000)
    return Math.abs(wheel.position - from)
  }
  expect(way(0.04)).toBeGreaterThan(way(-0.04) * 1.5)
})

test('landing takes the row that is shown, the last wheel first', () => {
  const order: string[] = []
  const wheels = new Set(
    ['year', 'month', 'day'].map(name => {
      const wheel = new WheelMotion({ draw: () => undefined, landed: row => order.push(`${name} ${row}`) })
      wheel.rows = 100
      return wheel
    }),
  )
  const [year, , day] = wheels
  for (const wheel of [year, day]) {
    wheel.hold()
    wheel.release(0.05)
  }
  vi.advanceTimersByTime(100)
  const shown = year.row
  expect(shown).toBeGreaterThan(0)
  landWheels(wheels)
  vi.advanceTimersByTime(3000)
  expect(order).toEqual([`day ${shown}`, `year ${shown}`])
})
