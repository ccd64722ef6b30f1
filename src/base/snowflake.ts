/**
 * Ids that grow with time, for records that the server does not know yet. From the lowest bit: 4 bits of sequence,
 * 20 bits of worker number (always 0), 39 bits of milliseconds since 2020. They exceed what a number can hold.
 */
import { device } from '../platform'

const EPOCH = Date.UTC(2020, 0, 1)
const LAST_TIMESTAMP = 0x7fffffffff
const IDS_PER_MILLISECOND = 16

export class SnowflakeIdGenerator {
  static readonly instance = new SnowflakeIdGenerator()

  #sequence = 0
  #last = -1

  /** Ids keep rising even when the clock is set back: time then stands still until the clock has caught up. */
  nextId(): bigint {
    const now = Math.floor(device().clock.now())
    if (now > this.#last) {
      this.#last = now
      this.#sequence = 0
    } else if (++this.#sequence === IDS_PER_MILLISECOND) {
      this.#last += 1
      this.#sequence = 0
    }
    const timestamp = this.#last - EPOCH
    if (timestamp > LAST_TIMESTAMP) throw new Error('时间戳超出范围，请调整起始时间(_epoch)')
    // A clock that was never set stands before 2020: its ids are positive, too.
    return (BigInt.asUintN(39, BigInt(timestamp)) << 24n) | BigInt(this.#sequence)
  }
}
