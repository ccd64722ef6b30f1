/*
 * Plays recorded finger movements into PageMotion and checks which page it settles on, with a stub
 * element 360 pixels wide in place of a real strip. The first move goes to hold, the middle ones
 * to drag and the last to release.
 */
import { expect, test, vi } from 'vitest'
import { PageMotion } from './page-motion'

vi.stubGlobal('matchMedia', () => ({ matches: false }))
const strip = { clientWidth: 360, style: {}, animate: () => ({ cancel: vi.fn() }) } as unknown as HTMLElement

/** The finger comes down, is reported while it moves, and leaves where it was last: [x, time] each. */
test.each<[string, number, ...[x: number, time: number][]]>([
  ['a quick finger', 1, [300, 0], [280, 16], [250, 32], [200, 48], [200, 56]],
  ['one that a busy phone reports late', 1, [300, 0], [233, 8], [167, 44], [100, 93], [100, 127]],
  ['one that it reports once', -1, [100, 0], [260, 40], [260, 60]],
  ['one that rests before it leaves', 0, [300, 0], [250, 16], [200, 32], [200, 400]],
  ['one that turns back', 0, [300, 0], [290, 16], [150, 200], [200, 280], [250, 300], [250, 302]],
  ['a slow one over half the width', 1, [350, 0], [340, 100], [200, 1000], [120, 1900], [120, 2000]],
])('%s turns by %i', (_finger, turned, [downX, downTime], ...moves) => {
  const motion = new PageMotion(5, vi.fn())
  motion.strip = strip
  // The way counts from this first move, not from where the finger came down: the slow finger goes
  // from 340 to 120, and 220 is more than half of 360.
  const [[firstX, firstTime]] = moves as [[number, number]]
  motion.hold(firstX, firstTime, { x: downX, time: downTime })
  for (const [x, time] of moves.slice(0, -1)) motion.drag(x, time)
  const [x, time] = moves.at(-1)!
  expect(motion.release(x, time, false)).toBe(5 + turned)
})
