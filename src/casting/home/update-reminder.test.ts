import { expect, test } from 'vitest'
import { addDays, parseIsoText } from '../../calendar'
import { useDevice } from '../../platform'
import { RecordingDevice } from '../../platform/recording'
import { dueUpdate } from './update-reminder'

const NOW = parseIsoText('2026-02-27T10:00')!

function startPhone(lastUpdateVersion: string) {
  const phone = new RecordingDevice({ now: NOW, preferences: { lastUpdateVersion } })
  useDevice(phone)
  return phone
}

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
])('the version "%s" is worth a reminder: %s', (version, isDue) => {
  startPhone(version)
  expect(dueUpdate()).toBe(isDue ? version : undefined)
})

test('reminds once a day and three times for each version', () => {
  const phone = startPhone('1.5.0')
  const reminders = [0, 0, 1, 2, 3].map(days => {
    phone.clock.setCivil(addDays(NOW, days))
    return dueUpdate()
  })
  expect(reminders).toEqual(['1.5.0', undefined, '1.5.0', '1.5.0', undefined])
  phone.preferences.set('lastUpdateVersion', '1.6.0')
  expect(dueUpdate()).toBe('1.6.0')
})
