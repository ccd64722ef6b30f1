import { expect, test } from 'vitest'
import { GlobalEvent } from './global-event'

test('an event reaches those who had subscribed when it was sent, whatever fails among them', () => {
  const heard: string[] = []
  GlobalEvent.on('news', () => {
    throw new Error('not heard')
  })
  const stop = GlobalEvent.on('news', () => {
    heard.push('first')
    stop()
    GlobalEvent.on('news', () => heard.push('late'))
  })
  GlobalEvent.on('news', data => heard.push(`second ${data}`))
  GlobalEvent.emit('news', 1)
  expect(heard).toEqual(['first', 'second 1'])
  GlobalEvent.emit('news', 2)
  expect(heard).toEqual(['first', 'second 1', 'second 2', 'late'])
})
