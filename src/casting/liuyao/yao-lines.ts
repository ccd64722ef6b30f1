/** The six lines of a Liu Yao cast, thrown with three coins each or set by hand. All lists begin at the bottom. */
import { replacedAt, seededRandom } from '../../base'
import type { CivilTime } from '../../calendar'
import { LiuYaoMap } from '../../engines/liuyao'
import { device } from '../../platform'

const LINES = 6

export type LineName = '少阳' | '少阴' | '老阳' | '老阴'

export class YaoLines {
  /** Set by hand: 1 to 4 stand for 少阳, 少阴, 老阳 and 老阴. */
  shoudongYaoList: readonly number[] = allLines(1)
  /** Thrown: 1 to 8 stand for the ways in which three coins fall, 0 for a line that is still to be thrown. */
  randomYaoList: readonly number[] = allLines(0)
  /** How many lines have been thrown one by one. */
  randomYaoCount = 0
  /** The lines are thrown one by one, not all at once. */
  isSingleYao = false
  isSpinning = false
  /** When the coins fell last: the moment of the chart. */
  thrownAt: CivilTime | undefined

  /* By hand. */

  /** 少阳 becomes 少阴, then 老阳, 老阴 and 少阳 again. */
  turnLine(line: number): void {
    this.shoudongYaoList = replacedAt(this.shoudongYaoList, line, (this.shoudongYaoList[line]! % 4) + 1)
  }

  resetHandLines(): void {
    this.shoudongYaoList = allLines(1)
  }

  /* With coins. */

  get isComplete(): boolean {
    return !this.randomYaoList.includes(0)
  }

  spin(isSingleYao: boolean): void {
    if (!isSingleYao || this.randomYaoCount === 0) this.clearThrows()
    this.isSingleYao = isSingleYao
    this.isSpinning = true
  }

  /** The moment at which the coins are stopped decides how they fall. */
  throwCoins(): void {
    const below = seededRandom(device().clock.now())
    const fallen = () => 1 + below(LiuYaoMap.autoRandomYaoKey.length)
    this.isSpinning = false
    this.thrownAt = device().clock.civil()
    if (this.isSingleYao) {
      this.randomYaoList = replacedAt(this.randomYaoList, this.randomYaoCount, fallen())
      this.randomYaoCount += 1
    } else {
      this.randomYaoList = Array.from({ length: LINES }, fallen)
    }
  }

  clearThrows(): void {
    this.randomYaoList = allLines(0)
    this.randomYaoCount = 0
    this.thrownAt = undefined
  }

  /** For each coin, whether it shows its back. They show the last line that was thrown alone. */
  get coinsReversed(): readonly boolean[] {
    const last = this.isSingleYao ? this.randomYaoList[this.randomYaoCount - 1] : undefined
    const coins = last ? coinsOf(last) : '0,0,0'
    return coins.split(',').map(coin => coin === '1')
  }
}

const coinsOf = (thrown: number): string => LiuYaoMap.autoRandomYaoKey[thrown - 1]!

export const handLineName = (value: number): LineName => LiuYaoMap.manualRandomYao[value - 1]![2] as LineName

/** Nothing for a line that is still to be thrown. */
export function thrownLineName(value: number): LineName | undefined {
  return value === 0 ? undefined : (LiuYaoMap.autoRandomYao[coinsOf(value)][2] as LineName)
}

/** The lines as the note keeps them: one digit each, the bottom line first. */
export const linesAsNumber = (lines: readonly number[]): number => Number(lines.join(''))

const allLines = (value: number): number[] => Array(LINES).fill(value)
