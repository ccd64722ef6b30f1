import { describe, expect, test } from 'vitest'
import { AudioPlayerController } from './audio-player'
import { formatCount } from './credit-cards'
import { visiblePages } from './pagination'

test.each([
  [3, 2, [1, 3]],
  [10, 3, [1, 5]],
  [10, 4, [2, 6]],
  [10, 8, [6, 10]],
  [10, 10, [6, 10]],
  [6, 4, [2, 6]],
])('of %i pages, the row around page %i', (count, current, shown) => {
  expect(visiblePages(count, current, 5)).toEqual(shown)
})

test.each([
  [980, '980'],
  [999_999, '999999'],
  [1_500_000, '2 百万'],
  [2_400_000, '2 百万'],
])('%i credits read %s', (count, shown) => {
  expect(formatCount(count)).toBe(shown)
})

describe('spoken answers', () => {
  class Player extends EventTarget {
    src = ''
    readonly played: string[] = []
    async play() {
      this.played.push(this.src)
    }
    pause() {
      this.src = ''
    }
    removeAttribute() {
      this.src = ''
    }
  }
  const start = () => {
    const player = new Player()
    const controller = new AudioPlayerController(player as unknown as HTMLAudioElement)
    controller.queue.push('a', 'b', 'c')
    const completed: number[] = []
    controller.onComplete = () => completed.push(player.played.length)
    const end = async () => {
      player.dispatchEvent(new Event('ended'))
      await Promise.resolve()
    }
    return { player, controller, completed, end }
  }

  test('are played one after another, and their end is told once', async () => {
    const { player, controller, completed, end } = start()
    await controller.playNextAudioForPlayer()
    for (let sound = 0; sound < 3; sound++) await end()
    expect(player.played).toEqual(['a', 'b', 'c'])
    expect(completed).toEqual([3])
  })

  test('go on after a stop with the next one', async () => {
    const { player, controller, completed } = start()
    await controller.playNextAudioForPlayer()
    await controller.stop()
    expect(completed).toEqual([1])
    await controller.playNextAudioForPlayer()
    expect(player.played).toEqual(['a', 'b'])
  })
})
