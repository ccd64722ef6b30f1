import { expect, test, vi } from 'vitest'
import { Busy } from './busy'
import { showError } from './errors'
import { showLoading } from './toast'

const uncover = vi.fn()
vi.mock('./errors', () => ({ showError: vi.fn() }))
vi.mock('./toast', () => ({ showLoading: vi.fn(() => uncover) }))

test('one run at a time, covered until it ends, and its error is shown', async () => {
  const busy = new Busy()
  const done: string[] = []
  let fail: (error: Error) => void = () => undefined
  const first = () => {
    done.push('first')
    return new Promise<void>((_resolve, reject) => {
      fail = reject
    })
  }
  const running = busy.run(first, { cover: '处理中' })
  await busy.run(() => done.push('second'))
  expect([busy.state, done]).toEqual([true, ['first']])
  expect(showLoading).toHaveBeenCalledWith('处理中', expect.any(Number))
  expect(uncover).not.toHaveBeenCalled()

  const error = new Error()
  fail(error)
  await running
  expect(showError).toHaveBeenCalledWith(error)
  expect(uncover).toHaveBeenCalled()
  await busy.run(() => done.push('third'))
  expect([busy.state, done]).toEqual([false, ['first', 'third']])
})
