/** How the ring counts while a drawing is awaited: first the usual time, then ever new short cycles. */
export interface Cycle {
  /** 0 for the first. */
  readonly index: number
  readonly length: number
  /** In whole seconds; 0 is never shown, for then the next cycle begins. */
  readonly left: number
}

const SECOND_CYCLE = 15

export function cycleAt(elapsedSeconds: number, firstLength: number): Cycle {
  let index = 0
  let length = firstLength
  let left = firstLength - elapsedSeconds
  while (left <= 0) {
    length = SECOND_CYCLE + index
    left += length
    index++
  }
  return { index, length, left: Math.ceil(left) }
}
