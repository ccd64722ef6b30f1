/** The number from which a drawing's chance begins. The same one gives the same picture. */
const LARGEST = 2_147_483_647

export const SEED_RANGE = `Seed 取值范围为 0 ~ ${LARGEST}`

/** Reads the digits of its field: null when there are none, "outOfRange" when they are too many. */
export function readSeed(digits: string): number | null | 'outOfRange' {
  if (digits === '') return null
  const seed = Number(digits)
  return seed <= LARGEST ? seed : 'outOfRange'
}
