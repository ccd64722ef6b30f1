import { expect, test } from 'vitest'
import { viewOf } from './detail-page'

test.each([
  [0, [4, 5, 9, 90, 998, 1002, -1, null]],
  [10, [12, 19]],
  [20, [29]],
  [30, [39]],
  [40, [42, 49]],
])('the view of type %i also shows %j, and no other', (type, same) => {
  for (const other of same) expect(viewOf(other)).toBe(viewOf(type))
  for (const other of [0, 10, 20, 30, 40, 999, 1000, 1001]) {
    expect(viewOf(other) === viewOf(type)).toBe(other === type)
  }
})
