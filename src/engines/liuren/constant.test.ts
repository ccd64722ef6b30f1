import { expect, test } from 'vitest'
import { LiurenConstant } from '.'

test('relations of the phases 金木土水火', () => {
  const rows = [0, 1, 2, 3, 4].map(a => [0, 1, 2, 3, 4].map(b => LiurenConstant.WXShengKe(a, b)))
  expect(rows).toEqual([
    [0, 1, -2, 2, -1],
    [-1, 0, 1, -2, 2],
    [2, -1, 0, 1, -2],
    [-2, 2, -1, 0, 1],
    [1, -2, 2, -1, 0],
  ])
  expect([LiurenConstant.WXShengKe(5, 0), LiurenConstant.WXShengKe(0, -1)]).toEqual([0, 0])
})

test('stems of the hours from 子 on and of the months from 寅 on', () => {
  expect(LiurenConstant.getShiXun(5)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 0, 1])
  expect(LiurenConstant.getShiXun(4)).toEqual([8, 9, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9])
  expect(LiurenConstant.getYueXun(0)).toEqual([2, 3, 4, 5, 6, 7, 8, 9, 0, 1, 2, 3])
  expect(LiurenConstant.getYueXun(9)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 0, 1])
  expect([LiurenConstant.getShiXun(10), LiurenConstant.getYueXun(-1)]).toEqual([[], []])
})
