/** Chance that repeats itself: the same seed gives the same numbers. Never for secrets. */

/** A source of even chances; each call gives the next whole number from 0 to below `limit`. */
export function seededRandom(seed: number): (limit: number) => number {
  let state = seed | 0
  return limit => {
    // Stirred so thoroughly that neighbouring seeds, such as two moments, have nothing in common.
    state = (state + 0x9e3779b9) | 0
    let number = Math.imul(state ^ (state >>> 16), 0x21f0aaad)
    number = Math.imul(number ^ (number >>> 15), 0x735a2d97)
    number ^= number >>> 15
    return Math.floor(((number >>> 0) / 2 ** 32) * limit)
  }
}
