import { expect, test } from 'vitest'
import { isNewerVersion } from './updates'

test.each([
  ['1.4.22', true],
  ['1.5.0', true],
  ['1.10.0', true],
  ['2.0.0', true],
  ['1.4.21', false],
  ['1.3.25', false],
  ['0.9.30', false],
  ['1.5', false],
  ['1.5.0.1', false],
  ['1.5.x', false],
  ['', false],
])('the version "%s" is newer than 1.4.21: %s', (version, isNewer) => {
  expect(isNewerVersion(version, '1.4.21')).toBe(isNewer)
})
