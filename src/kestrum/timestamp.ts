/** A moment in UTC to the nanosecond, one of the two value types that JSON does not know. */
import { InvalidArgumentError } from './errors'

const MIN_SECONDS = -62135596800
const MAX_SECONDS = 253402300799

export class Timestamp {
  /** Whole seconds since 1970, rounded down. */
  readonly seconds: number
  /** The rest of that second, never negative. */
  readonly nanoseconds: number

  constructor(seconds: number, nanoseconds: number) {
    if (!Number.isInteger(seconds) || seconds < MIN_SECONDS || seconds > MAX_SECONDS) {
      throw new InvalidArgumentError(`invalid seconds part ${momentText(seconds, nanoseconds)}`, seconds)
    }
    if (!Number.isInteger(nanoseconds) || nanoseconds < 0 || nanoseconds > 999_999_999) {
      throw new InvalidArgumentError(
        `invalid nanoseconds part ${momentText(seconds, nanoseconds)}`,
        nanoseconds,
      )
    }
    this.seconds = seconds
    this.nanoseconds = nanoseconds
  }

  static fromDateTime(moment: Date): Timestamp {
    const seconds = Math.floor(moment.getTime() / 1000)
    return new Timestamp(seconds, (moment.getTime() - seconds * 1000) * 1_000_000)
  }

  static parse(text: string): Timestamp {
    const parsed = Timestamp.tryParse(text)
    if (!parsed) throw new SyntaxError(`timestamp ${text}`)
    return parsed
  }

  /** Reads an ISO 8601 text; without a zone it is local time. Digits beyond the nanosecond are dropped. */
  static tryParse(text: string): Timestamp | undefined {
    const [, year, month, day, hour, minute, second, mark, fraction, zone, sign, zoneHours, zoneMinutes] =
      DATE_TIME.exec(text) ?? []
    if (!year) return undefined
    const moment = new Date(0)
    if (zone) {
      moment.setUTCFullYear(Number(year), Number(month) - 1, Number(day))
      moment.setUTCHours(Number(hour), Number(minute ?? 0), Number(second ?? 0))
    } else {
      moment.setFullYear(Number(year), Number(month) - 1, Number(day))
      moment.setHours(Number(hour ?? 0), Number(minute ?? 0), Number(second ?? 0), 0)
    }
    const ahead = sign ? Number(`${sign}1`) * (Number(zoneHours) * 60 + Number(zoneMinutes ?? 0)) * 60 : 0
    // After a comma only microseconds count.
    const digits = (fraction ?? '').slice(0, mark === ',' ? 6 : 9)
    return new Timestamp(Math.floor(moment.getTime() / 1000) - ahead, Number(digits.padEnd(9, '0')))
  }

  /** To the millisecond, which is as fine as `Date` goes. */
  toDateTime(): Date {
    return new Date(this.seconds * 1000 + Math.floor(this.nanoseconds / 1_000_000))
  }

  toIso8601String(): string {
    const digits = String(this.nanoseconds).padStart(9, '0')
    const fraction = digits.replace(/(?:000){1,2}$/, '')
    return `${new Date(this.seconds * 1000).toISOString().slice(0, 20)}${fraction}Z`
  }

  compareTo(other: Timestamp): number {
    return this.seconds - other.seconds || this.nanoseconds - other.nanoseconds
  }

  equals(other: unknown): boolean {
    return other instanceof Timestamp && this.compareTo(other) === 0
  }

  toString(): string {
    return `Timestamp(${this.toIso8601String()})`
  }
}

const DATE_TIME =
  /^([+-]?\d{4,6})-?(\d\d)-?(\d\d)(?:[ T](\d\d)(?::?(\d\d)(?::?(\d\d)(?:(\.|,(?=\d))(\d*))?)?)?( ?[zZ]| ?([-+])(\d\d)(?::?(\d\d))?)?)?$/

function momentText(seconds: number, nanoseconds: number): string {
  const moment = new Date(seconds * 1000 + Math.floor(nanoseconds / 1_000_000))
  return Number.isNaN(moment.getTime()) ? `${seconds} s ${nanoseconds} ns` : moment.toISOString()
}
