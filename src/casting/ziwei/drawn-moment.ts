/** The moment and the sex of a drawn chart: pure chance, from the device's secure source. */
import { seededRandom } from '../../base'
import { SolarMonth } from '../../calendar'
import { device } from '../../platform'

export interface DrawnMoment {
  /** Year, month, day, hour and minute. */
  readonly date: readonly number[]
  /** 1 = male, 0 = female. */
  readonly sex: number
}

const YEARS = 5000

export async function drawMoment(): Promise<DrawnMoment> {
  const characters = String.fromCharCode(...device().random.bytes(32))
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(characters))
  return momentOfDigest(
    Array.from(new Uint8Array(digest), byte => byte.toString(16).padStart(2, '0')).join(''),
  )
}

/** Every fifth character of the digest makes one of the five seeds. */
function momentOfDigest(seedDigest: string): DrawnMoment {
  const seeds = [0, 1, 2, 3, 4].map(first =>
    getStrSeed(Array.from({ length: 8 }, (_, place) => seedDigest[first + 5 * place]).join('')),
  ) as [number, number, number, number, number]
  const year = randomGen(1, YEARS, seeds[0])
  const month = randomGen(1, 12, seeds[1])
  return {
    date: [
      year,
      month,
      drawDay(year, month, seeds[2]),
      randomGen(0, 24, seeds[3]),
      randomGen(0, 60, seeds[4]),
    ],
    sex: randomGen(0, 2, seeds[4]),
  }
}

/** One of the days that the month has: in October 1582 the 4th was followed by the 15th. */
export function drawDay(year: number, month: number, seed: number): number {
  const days = new SolarMonth(year, month).getDays()
  return days[randomGen(0, days.length, seed)]!.day
}

/** One of `count` whole numbers, the smallest of them `min`. */
function randomGen(min: number, count: number, seed: number): number {
  return min + seededRandom(seed)(count)
}

/** FNV-1a. */
function getStrSeed(text: string): number {
  let hash = 0x811c9dc5
  for (let place = 0; place < text.length; place++) {
    hash = Math.imul(hash ^ text.charCodeAt(place), 0x01000193)
  }
  return hash
}
