import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { GracefulQueue } from './graceful-queue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('hands over half of what waits at each tick, and completes when all has been delivered', async () => {
  const queue = new GracefulQueue<number>()
  const batches: number[][] = []
  const done = queue.listen(items => batches.push(items))
  for (let item = 1; item <= 10; item++) queue.add(item)
  queue.finish()
  expect(() => queue.add(11)).toThrow('Queue is finished')
  await vi.advanceTimersByTimeAsync(40)
  expect(batches).toEqual([[1, 2, 3, 4, 5], [6, 7, 8], [9], [10]])
  await vi.advanceTimersByTimeAsync(10)
  await done
})

test('a consumer that fails ends the delivery and tells the one who waits', async () => {
  const queue = new GracefulQueue<number>()
  const consume = vi.fn(() => {
    throw new Error('the screen is gone')
  })
  const done = expect(queue.listen(consume)).rejects.toThrow('the screen is gone')
  queue.add(1)
  queue.add(2)
  await vi.advanceTimersByTimeAsync(50)
  await done
  expect(consume).toHaveBeenCalledTimes(1)
})
