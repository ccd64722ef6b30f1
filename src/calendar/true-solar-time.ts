/**
 * True solar time: what a sundial at a place shows when the clocks show Beijing time. Local mean time (four minutes
 * for each degree from 120° E) is corrected by the middle between the day's sunrise and sunset.
 */
import { addSeconds, type CivilTime, isMissingDay } from './civil'

/** The moment in true solar time; nothing for the days that October 1582 never had. */
export function trueSolarTime(moment: CivilTime, longitude: number, latitude: number): CivilTime | undefined {
  const sundial = new Suntime()
  const clock = sundial.Jdays(moment.year, moment.month, moment.day, moment.hour, moment.minute)
  if (clock === undefined) return undefined
  const [year, month, day, hour, minute, second] = sundial.Jtime(sundial.zty(clock, longitude, latitude))
  // The last instant of a day can read 24:00:00.
  return addSeconds({ year, month, day, hour: 0, minute: 0, second: 0 }, (hour * 60 + minute) * 60 + second)
}

const { floor, sin, cos } = Math
const TURN = 6.283185307179586
const DEGREE = 0.0174532925199433
/** Where the sun's upper edge seems to touch the horizon: 50 minutes of arc below it. */
const HORIZON = sin(-0.014544410433286083)

/** Moments are Julian days as the clock shows them, without a shift to Universal Time. */
export class Suntime {
  private readonly meridian = 120

  /** The reading is taken one second later. */
  Jdays(year: number, month: number, day: number, hour: number, minute: number): number | undefined {
    if (isMissingDay(year, month, day)) return undefined
    const isGregorian = year * 372 + month * 31 + day >= 588829
    const y = year + floor((month - 3) / 10)
    const leapDays = floor(365.25 * y) - (isGregorian ? floor(y / 100) - floor(y / 400) : 0)
    const fromMarch = (month + 9) % 12
    const longMonths = floor((34 * (fromMarch + 1)) / 57)
    const days = leapDays + 30 * fromMarch + longMonths + day - 1
    return days + (hour + (minute + 1 / 60) / 60) / 24 + (isGregorian ? 1721119.5 : 1721117.5)
  }

  /** Year, month, day, hour, minute and second. */
  Jtime(julianDay: number): [number, number, number, number, number, number] {
    const isGregorian = julianDay >= 2299160.5
    const century = (isGregorian ? 146097 : 146100) / 4
    const days = floor(julianDay - (isGregorian ? 1721119.5 : 1721117.5))
    const centuries = floor((days + 0.75) / century)
    const inCentury = floor(days + 0.75 - centuries * century)
    const years = floor((inCentury + 0.75) / 365.25)
    const inYear = floor(inCentury + 0.75 - years * 365.25 + 1)
    const fromMarch = floor((inYear - 0.5) / 30.6)
    const day = floor(inYear - 0.5 - fromMarch * 30.6 + 1)
    const month = ((fromMarch + 2) % 12) + 1
    const year = 100 * centuries + years + (month < 3 ? 1 : 0)

    const seconds = floor((julianDay + 0.5 - floor(julianDay + 0.5)) * 24 * 60 * 60 + 0.00005)
    const minutes = floor(seconds / 60)
    return [year, month, day, floor(minutes / 60), minutes % 60, seconds % 60]
  }

  zty(julianDay: number, longitude: number, latitude: number): number {
    return julianDay - this.zoneOffset(longitude) + this.risenset(julianDay, longitude, latitude)[2]
  }

  private zoneOffset(longitude: number): number {
    return ((this.meridian - longitude) * 4) / 60 / 24
  }

  /**
   * Sunrise and sunset in local mean time, the noon correction, and the two once more without it. Near the poles a time
   * can be missing (NaN): then nothing is corrected.
   */
  risenset(julianDay: number, longitude: number, latitude: number): [number, number, number, number, number] {
    // One correction holds for the whole civil day, so the day's noon stands for every hour of it.
    const noon = floor(julianDay + 0.5)
    const midnight = noon - 0.3333333333333333
    const altitude = (hour: number) => this.sinalt(midnight + hour / 24, longitude, latitude) - HORIZON
    let riseHour = Number.NaN
    let setHour = Number.NaN
    let before = altitude(0)
    for (let hour = 1; hour < 24 && (Number.isNaN(riseHour) || Number.isNaN(setHour)); hour += 2) {
      const after = altitude(hour + 1)
      const [, peak, first, second, count] = this.quad(before, altitude(hour), after)
      if (count === 1) {
        if (before < 0) riseHour = hour + first
        else setHour = hour + first
      } else if (count === 2) {
        riseHour = hour + (peak < 0 ? second : first)
        setHour = hour + (peak < 0 ? first : second)
      }
      before = after
    }
    const offset = this.zoneOffset(longitude)
    const rise = noon - 0.5 + riseHour / 24 - offset
    const set = noon - 0.5 + setHour / 24 - offset
    if (Number.isNaN(rise) || Number.isNaN(set)) return [rise, set, 0, rise, set]
    const setAfterRise = set < rise ? set + 1 : set
    const correction = noon - (rise + (setAfterRise - rise) / 2)
    return [rise, set, correction, rise - correction + offset, setAfterRise - correction + offset]
  }

  /** The sine of the sun's altitude. */
  sinalt(moment: number, longitude: number, latitude: number): number {
    const day = moment - 2400001
    const [rightAscension, declination] = this.sun((day - 51544.5) / 36525)
    const midnight = this.ipart(day)
    const t = (midnight - 51544.5) / 36525
    const greenwich =
      (day - midnight) * 24 * 1.0027379093 +
      6.697374558 +
      ((0.093104 - t * 6.2e-6) * t + 8640184.812866) * (t / 3600)
    const sidereal = this.fpart((greenwich + longitude / 15) / 24) * 24
    const hourAngle = (sidereal - rightAscension) * 15
    return (
      this.sn(latitude) * this.sn(declination) +
      cos(latitude * DEGREE) * cos(declination * DEGREE) * cos(hourAngle * DEGREE)
    )
  }

  /** Right ascension in hours and declination in degrees; `t` in centuries from J2000. */
  sun(t: number): [number, number] {
    const anomaly = this.fpart(t * 99.997361 + 0.993133) * TURN
    const equation = sin(anomaly) * 6893 + sin(anomaly * 2) * 72
    const longitude = this.fpart(anomaly / TURN + 0.7859453 + (t * 6191.2 + equation) / 1.296e6) * TURN
    const z = sin(longitude) * 0.39778
    const rho = Math.sqrt(1 - z * z)
    const ascension = Math.atan((sin(longitude) * 0.91748) / (cos(longitude) + rho)) * 7.639437268410976
    return [ascension < 0 ? ascension + 24 : ascension, Math.atan(z / rho) * 57.29577951308232]
  }

  /**
   * The parabola through values at −1, 0 and 1: place and value of its extreme, its zeros, and how many of them lie
   * between −1 and 1.
   */
  quad(before: number, middle: number, after: number): [number, number, number, number, number] {
    const a = (before + after) * 0.5 - middle
    const b = (after - before) * 0.5
    const x = -b / (2 * a)
    const y = (a * x + b) * x + middle
    const discriminant = b * b - 4 * a * middle
    if (!(discriminant > 0)) return [x, y, 0, 0, 0]
    const reach = (0.5 * Math.sqrt(discriminant)) / Math.abs(a)
    const [first, second] = [x - reach, x + reach]
    const count = (Math.abs(first) <= 1 ? 1 : 0) + (Math.abs(second) <= 1 ? 1 : 0)
    return [x, y, first < -1 ? second : first, second, count]
  }

  sn(degrees: number): number {
    return sin(degrees * DEGREE)
  }
  fpart(value: number): number {
    return value - floor(value)
  }
  ipart(value: number): number {
    return Math.trunc(value)
  }
}
