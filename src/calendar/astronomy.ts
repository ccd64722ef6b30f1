/**
 * When solar terms and new moons fall, on the clock of China Standard Time. Days are counted from the noon of
 * 1 January 2000; centuries, where a formula wants them, likewise. Officials reckoned the days of antiquity with mean
 * epochs; until 1960 a short formula with a table of corrections gives the days that the almanacs printed;
 * later days come from the planetary series.
 */
import { DELTA_T_TABLE, NEW_MOON_CORRECTIONS, NEW_MOON_EPOCHS, TERM_CORRECTIONS, TERM_EPOCHS } from './eras'
import { EARTH_TERMS, MOON_TERMS, MOON_UNITS } from './generated/series'

export const J2000 = 2451545
const ARCSEC = 206264.80624709636
const TURN = 2 * Math.PI
/** The angle from one solar term to the next. */
const TERM_ANGLE = Math.PI / 12
const CENTURY = 36525
const CHINA = 0.3333333333333333
const { sin, cos, floor } = Math

/** The day number of the noon of the civil day in which a term falls: of the term nearest to the given day. */
export function calcQi(day: number): number {
  const x = day + J2000
  if (x >= 1640643.479938 && x < 2322140.76) return meanDay(TERM_EPOCHS, x, 7)
  const angle = floor(((x + 7 - 2451259) / 365.2422) * 24) * TERM_ANGLE
  if (x < 1640643.479938 || x >= 2436935) return floor(qiHigh(angle) + 0.5)
  termCorrections ??= unpack(TERM_CORRECTIONS)
  return floor(qiLow(angle) + 0.5) + correction(termCorrections, ((x - 2322140.76) / 365.2422) * 24)
}

/** The same for the new moon nearest to the given day. */
export function calcShuo(day: number): number {
  const x = day + J2000
  if (x >= 1457684.231017 && x < 1947154) return meanDay(NEW_MOON_EPOCHS, x, 14)
  const angle = floor((x + 14 - 2451551) / 29.5306) * TURN
  if (x < 1457684.231017 || x >= 2436935) return floor(shuoHigh(angle) + 0.5)
  newMoonCorrections ??= unpack(NEW_MOON_CORRECTIONS)
  return floor(shuoLow(angle) + 0.5) + correction(newMoonCorrections, (x - 1947154) / 29.5306)
}

/** The moment at which the Sun stands at that longitude (radians, a multiple of a term's angle). */
function qiAccurate(angle: number): number {
  const day = saLonT(angle) * CENTURY
  return day - dtT(day) + CHINA
}

/**
 * The moment of the term nearest to the given day. The angle comes from the term's whole number, so that the
 * years on both sides of a new year agree on it to the last digit.
 */
export function accurateTermNear(day: number): number {
  const term = floor(((day + 293) / 365.2422) * 24)
  // Terms lie some 15 days apart, so half of that tells whether this is the one or a neighbour. Less would not do:
  // the officials of the 5th century put terms up to five days off the Sun's.
  const distance = qiLow(term * TERM_ANGLE) - day
  return termMoment(term + (distance > 7.5 ? -1 : distance < -7.5 ? 1 : 0))
}

/** Neighbouring years share seven terms. */
const termMoments = new Map<number, number>()
function termMoment(term: number): number {
  let moment = termMoments.get(term)
  if (moment === undefined) {
    moment = qiAccurate(term * TERM_ANGLE)
    if (termMoments.size > 300) termMoments.clear()
    termMoments.set(term, moment)
  }
  return moment
}

/* The reckoning of antiquity, and the corrections to the short formulas. */

/** Epochs and periods alternate in the table; `reach` is half a period, so that the nearest event is found. */
function meanDay(epochs: readonly number[], x: number, reach: number): number {
  let row = 0
  while (row + 4 < epochs.length && epochs[row + 2] <= x + reach) row += 2
  const [epoch, period] = [epochs[row], epochs[row + 1]]
  const day = floor(epoch + period * floor((x + reach - epoch) / period) + 0.5)
  // The almanac of that one month (104 BC) stood a day later than its own rule.
  return (day === 1683460 ? 1683461 : day) - J2000
}

let termCorrections: string | undefined
let newMoonCorrections: string | undefined

const correction = (corrections: string, position: number): number => {
  const sign = corrections[floor(position)]
  return sign === '1' ? 1 : sign === '2' ? -1 : 0
}

/** Letters stand for runs of zeros, most of them with a correction at the end. */
function unpack(packed: string): string {
  const run = (letters: string, letter: string) => letters.indexOf(letter) + 1
  return packed.replace(/\D/g, letter => {
    if (letter === 'j') return '0101'
    if (letter === 'h') return '001001'
    if (letter >= 'a') {
      const ones = run('kigfedcba', letter)
      return ones ? `${'0'.repeat(ones)}1` : `${'0'.repeat(run('tsrqponml', letter))}2`
    }
    return '0'.repeat(letter > 'F' ? run('JIHG', letter) + 1 : run('FEDCBA', letter) * 10)
  })
}

/* Moments of the events. The quick estimate decides the day unless it comes near midnight. */

function qiHigh(angle: number): number {
  const estimate = saLonT2(angle) * CENTURY
  const day = estimate - dtT(estimate) + CHINA
  return isNearMidnight(day, 1200) ? saLonT(angle) * CENTURY - dtT(day) + CHINA : day
}

function shuoHigh(angle: number): number {
  const estimate = msaLonT2(angle) * CENTURY
  const day = estimate - dtT(estimate) + CHINA
  return isNearMidnight(day, 1800) ? msaLonT(angle) * CENTURY - dtT(day) + CHINA : day
}

function isNearMidnight(day: number, margin: number): boolean {
  const seconds = (day + 0.5 - floor(day + 0.5)) * 86400
  return seconds < margin || seconds > 86400 - margin
}

function qiLow(angle: number): number {
  const v = 628.3319653318
  let t = (angle - 4.895062166) / v
  t -=
    (53 * t * t + 334116 * cos(4.67 + 628.307585 * t) + 2061 * cos(2.678 + 628.3076 * t) * t) / v / 10000000
  const longitude =
    48950621.66 +
    6283319653.318 * t +
    53 * t * t +
    334166 * cos(4.669257 + 628.307585 * t) +
    3489 * cos(4.6261 + 1256.61517 * t) +
    2060.6 * cos(2.67823 + 628.307585 * t) * t -
    994 -
    834 * sin(2.1824 - 33.75705 * t)
  t -= (longitude / 10000000 - angle) / 628.332 + earlyDeltaT(t)
  return t * CENTURY + CHINA
}

function shuoLow(angle: number): number {
  const v = 7771.37714500204
  let t = (angle + 1.08472) / v
  t -=
    (-0.0000331 * t * t +
      0.10976 * cos(0.785 + 8328.6914 * t) +
      0.02224 * cos(0.187 + 7214.0629 * t) -
      0.03342 * cos(4.669 + 628.3076 * t)) /
      v +
    earlyDeltaT(t)
  return t * CENTURY + CHINA
}

const earlyDeltaT = (t: number): number => (32 * (t + 1.8) * (t + 1.8) - 20) / 86400 / CENTURY

/* Longitude to time, in centuries: the Sun's, then the Moon's distance from the Sun. */

function saLonT(angle: number): number {
  let t = (angle - 1.75347 - Math.PI) / 628.3319653318
  t += (angle - saLon(t, 10)) / ev(t)
  t += (angle - saLon(t, -1)) / ev(t)
  return t
}

function saLonT2(angle: number): number {
  const v = 628.3319653318
  let t = (angle - 1.75347 - Math.PI) / v
  t -= (0.000005297 * t * t + sunWave(t)) / v
  t += (angle - eLon(t, 8) - Math.PI + (20.5 + 17.2 * sin(2.1824 - 33.75705 * t)) / ARCSEC) / v
  return t
}

function msaLonT(angle: number): number {
  let v = 7771.37714500204
  let t = (angle + 1.08472) / v
  t += (angle - msaLon(t, 3, 3)) / v
  v = mv(t) - ev(t)
  t += (angle - msaLon(t, 20, 10)) / v
  t += (angle - msaLon(t, -1, 60)) / v
  return t
}

function msaLonT2(angle: number): number {
  let v = 7771.37714500204
  let t = (angle + 1.08472) / v
  const t2 = t * t
  t -=
    (-0.00003309 * t2 +
      0.10976 * cos(0.784758 + 8328.6914246 * t + 0.000152292 * t2) +
      0.02224 * cos(0.1874 + 7214.0628654 * t - 0.00021848 * t2) -
      0.03342 * cos(4.669257 + 628.307585 * t)) /
    v
  const sun =
    4.8950632 +
    628.3319653318 * t +
    0.000005297 * t * t +
    sunWave(t) +
    0.000349 * cos(4.6261 + 1256.61517 * t) -
    20.5 / ARCSEC
  v = 7771.38 - moonSpeedWave(t)
  return t + (angle - mLon(t, 20) + sun) / v
}

const sunWave = (t: number): number =>
  0.0334166 * cos(4.669257 + 628.307585 * t) + 0.0002061 * cos(2.67823 + 628.307585 * t) * t

const moonSpeedWave = (t: number): number =>
  914 * sin(0.7848 + 8328.691425 * t + 0.0001523 * t * t) +
  179 * sin(2.543 + 15542.7543 * t) +
  160 * sin(0.1874 + 7214.0629 * t)

/** Speeds of the Earth and of the Moon, in radians a century. */
function ev(t: number): number {
  const f = 628.307585 * t
  return (
    628.332 +
    21 * sin(1.527 + f) +
    0.44 * sin(1.48 + f * 2) +
    0.129 * sin(5.82 + f) * t +
    0.00055 * sin(4.21 + f) * t * t
  )
}

const mv = (t: number): number =>
  8399.71 -
  moonSpeedWave(t) -
  62 * sin(3.14 + 16657.3828 * t) -
  34 * sin(4.827 + 16866.9323 * t) -
  22 * sin(4.9 + 23871.4457 * t) -
  12 * sin(2.59 + 14914.4523 * t) -
  7 * sin(0.23 + 6585.7609 * t) -
  5 * sin(0.9 + 25195.624 * t) -
  5 * sin(2.32 - 7700.3895 * t) -
  5 * sin(3.88 + 8956.9934 * t) -
  5 * sin(0.49 + 7771.3771 * t)

/* Apparent longitudes. A count of terms below 0 asks for all of them. */

const saLon = (t: number, terms: number): number => eLon(t, terms) + nutationLon2(t) + aberration(t) + Math.PI

const msaLon = (t: number, moonTerms: number, sunTerms: number): number =>
  mLon(t, moonTerms) - 0.0000034 - (eLon(t, sunTerms) + aberration(t) + Math.PI)

const aberration = (t: number): number =>
  (-20.49552 *
    (1 +
      (0.016708634 - 0.000042037 * t - 0.0000001267 * t * t) *
        cos(628.301955 * t - 0.043126 - 0.000002732 * t * t))) /
  ARCSEC

/** Phase, its change with t and t², and the amplitude in 0.01 arcseconds. */
const NUTATION_TABLE: readonly (readonly [number, number, number, number])[] = [
  [2.1824, -33.75705, 0.000036, -1720],
  [3.5069, 1256.66393, 0.000011, -132],
  [1.3375, 16799.4182, -0.000051, -23],
  [4.3649, -67.5141, 0.000072, 21],
  [0.04, -628.302, 0, -14],
  [2.36, 8328.691, 0, 7],
  [3.46, 1884.966, 0, -5],
  [5.44, 16833.175, 0, -4],
  [3.69, 25128.11, 0, -3],
  [3.55, 628.362, 0, 2],
]

function nutationLon2(t: number): number {
  let sum = -1.742 * t * sin(2.1824 - 33.75705 * t + 0.000036 * t * t)
  for (const row of NUTATION_TABLE) sum += row[3] * sin(row[0] + row[1] * t + row[2] * t * t)
  return sum / 100 / ARCSEC
}

/* The series, read once into flat rows of numbers. */

let earth: readonly Float64Array[] | undefined
let moon: readonly Float64Array[] | undefined

function readSeries(lines: readonly string[], width: number): Float64Array[] {
  return lines.map(line => {
    const terms = line.split(',')
    const numbers = new Float64Array(terms.length * width)
    terms.forEach((term, row) => {
      numbers.set(term.split(' ').map(Number), row * width)
    })
    return numbers
  })
}

/**
 * The cosine to 11 digits, for the hundreds of terms of a series. `Math.cos` spends most of its time on bringing an
 * angle of many turns down to a small one. Here whole turns are taken off, a power series gives the cosine for a
 * quarter of the rest, and that is doubled twice.
 */
function quickCos(angle: number): number {
  const quarter = (angle - TURN * floor(angle / TURN + 0.5)) / 4
  const x = quarter * quarter
  const c =
    1 - x * (1 / 2 - x * (1 / 24 - x * (1 / 720 - x * (1 / 40320 - x * (1 / 3628800 - x / 479001600)))))
  const half = 2 * c * c - 1
  return 2 * half * half - 1
}

/** The Earth's heliocentric longitude. */
function eLon(t: number, terms: number): number {
  earth ??= readSeries(EARTH_TERMS, 3)
  const tau = t / 10
  let total = 0
  let power = 1
  for (let i = 0; i < earth.length; i++) {
    const series = earth[i]
    const wanted =
      terms < 0 ? series.length : floor((3 * terms * series.length) / 558 + 0.5) + (i > 0 ? 3 : 0)
    const end = Math.min(series.length, wanted)
    let sum = 0
    for (let j = 0; j < end; j += 3) sum += series[j] * quickCos(series[j + 1] + series[j + 2] * tau)
    total += sum * power
    power *= tau
  }
  const drift = -0.0728 + tau * (-2.7702 + tau * (-1.1019 - tau * 0.0996))
  return total / 10000000000 + drift / ARCSEC
}

/** The Moon's geocentric longitude. */
function mLon(t: number, terms: number): number {
  moon ??= readSeries(MOON_TERMS, 6)
  const t2 = t * t
  const t3 = t2 * t
  const t4 = t3 * t
  let total =
    (3.81034409 + 8399.684730072 * t - 0.00003319 * t2 + 0.0000000311 * t3 - 0.0000000002033 * t4) * ARCSEC +
    5028.792262 * t +
    1.1124406 * t2 +
    0.00007699 * t3 -
    0.000023479 * t4 -
    0.0000000178 * t4 * t
  if (t > 10) total += -0.866 + 1.43 * (t - 10) + 0.054 * (t - 10) * (t - 10)
  const size = moon[0].length
  const limit = terms < 0 ? size : terms * 6
  let power = 1
  for (let i = 0; i < moon.length; i++) {
    const series = moon[i]
    const end = Math.min(series.length, floor((limit * series.length) / size + 0.5) + (i > 0 ? 6 : 0))
    let sum = 0
    for (let j = 0; j < end; j += 6) {
      const bend = series[j + 3] * t2 * 1e-4 + series[j + 4] * t3 * 1e-8 + series[j + 5] * t4 * 1e-8
      sum += series[j] * quickCos(series[j + 1] + series[j + 2] * t + bend)
    }
    total += sum * MOON_UNITS[i] * power
    power *= t
  }
  return total / ARCSEC
}

/* Delta-T: how far the turning Earth is behind uniform time. */

const dtT = (day: number): number => dtCalc(day / 365.2425 + 2000) / 86400

/** In seconds, for a decimal year. */
function dtCalc(year: number): number {
  if (year >= 2028) {
    const extrapolated = 31 * ((year - 1820) / 100) ** 2 - 20
    // Until 2128 the gap between the table's end and the formula closes bit by bit.
    return year > 2128 ? extrapolated : extrapolated - (15.5184 * (2128 - year)) / 100
  }
  const table = DELTA_T_TABLE
  let row = 0
  while (row + 10 < table.length && table[row + 5] <= year) row += 5
  const x = ((year - table[row]) / (table[row + 5] - table[row])) * 10
  return table[row + 1] + x * (table[row + 2] + x * (table[row + 3] + x * table[row + 4]))
}
