import { expect, test } from 'vitest'
import { faultOf } from './grant-dialog'

test.each([
  ['2000', '1', ' a ', undefined],
  ['0', '1', 'a', '积分数量必须大于0'],
  ['2001', '1', 'a', '积分数量不能大于2000'],
  ['1', '', 'a', '过期时间必须大于0'],
  ['1', '9'.repeat(20), 'a', '过期时间必须大于0'],
  ['1', '36501', 'a', '过期时间不能大于100年'],
  ['1', '36500', ' ', '备注不能为空'],
])('%s credits for %s days, "%s": %s', (quota, days, note, fault) =>
  expect(faultOf({ quota, days, note })).toBe(fault),
)
