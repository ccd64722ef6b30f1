import { expect, test } from 'vitest'
import { ListWindow } from './list-window'

const numbers = (first: number, count: number) => Array.from({ length: count }, (_, index) => first + index)

/** A list on a screen 800 high whose rows are 100 high; 500 above and below the screen are drawn, too. */
function open(items: readonly number[]) {
  const rows = new ListWindow<number>(item => item, 100, 800)
  rows.setItems(items)
  return rows
}

test('draws the screen and its surroundings, wherever the list is scrolled to', () => {
  const rows = open(numbers(0, 10_000))
  expect([rows.first, rows.end, rows.height]).toEqual([0, 14, 1_000_000])
  expect(rows.show(500_000, 800)).toBe(true)
  expect([rows.first, rows.end]).toEqual([4995, 5014])
  expect(rows.show(999_200, 800)).toBe(true)
  expect([rows.first, rows.end]).toEqual([9987, 10_000])
  expect(open([]).end).toBe(0)
})

test('a row that comes into sight is missed at once; one that leaves waits for it', () => {
  const rows = open(numbers(0, 100))
  rows.show(2000, 800)
  expect([rows.first, rows.end]).toEqual([15, 34])
  expect(rows.show(2060, 800)).toBe(false)
  expect([rows.first, rows.end]).toEqual([15, 34])
  expect(rows.show(2120, 800)).toBe(true)
  expect([rows.first, rows.end]).toEqual([16, 35])
})

test('the heights of drawn rows move those below, and are expected of the next list', () => {
  const rows = open(numbers(0, 100))
  for (const index of [0, 1, 2, 3]) rows.measured(index, 150)
  expect([rows.offsetOf(2), rows.offsetOf(4), rows.offsetOf(5)]).toEqual([300, 600, 700])
  rows.measured(1, 50)
  expect([rows.offsetOf(2), rows.height]).toEqual([200, 10_100])
  const again = open(numbers(0, 10))
  again.measured(3, 60)
  again.setItems(numbers(0, 20))
  expect(again.height).toBe(1200)
})

test('a changed list keeps the row at the upper edge, and shows new rows at the very top', () => {
  const rows = open(numbers(100, 1000))
  rows.show(50_030, 800)
  rows.setItems(numbers(0, 1100))
  expect(rows.takeMoved()).toEqual({ key: 600, index: 600, hidden: 30 })
  expect(rows.takeMoved()).toBeUndefined()
  expect(rows.first).toBe(595)
  rows.show(0, 800)
  rows.setItems(numbers(-5, 1105))
  expect([rows.takeMoved(), rows.first]).toEqual([undefined, 0])
})

test('a list that has become short is drawn whole', () => {
  const rows = open(numbers(0, 1000))
  rows.show(90_000, 800)
  rows.setItems(numbers(0, 3))
  expect([rows.takeMoved(), rows.first, rows.end]).toEqual([undefined, 0, 3])
})
