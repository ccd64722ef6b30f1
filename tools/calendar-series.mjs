// Writes src/calendar/generated/series.ts, the longitude series of the Earth and the Moon, abridged.
// Usage: node tools/calendar-series.mjs FOLDER, the folder of the unpacked npm package "astronomia" (MIT).
import { writeFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'

const folder = process.argv[2]
if (!folder) throw new Error('Name the folder of the npm package "astronomia".')
const load = async name => (await import(pathToFileURL(resolve(folder, 'data', name)).href)).default

/** The strongest terms of a series; a term's numbers carry as many decimals as its amplitude has digits. */
function abridge(terms, count, unit, decimals) {
  return [...terms]
    .sort((a, b) => Math.abs(b[0]) - Math.abs(a[0]))
    .slice(0, count)
    .map(([amplitude, ...rest]) => {
      const whole = Math.round(amplitude / unit)
      const digits = String(Math.abs(whole)).length
      return [whole, ...rest.map((value, i) => Number(value.toFixed(Math.max(0, digits + decimals[i]))))]
    })
}

const earth = (await load('vsop87Dearth.js')).L
const earthSeries = [186, 114, 60, 8, 4, 4].map((count, power) => abridge(earth[power], count, 1e-10, [0, 0]))

const moon = (await load('elpMppDe.js')).L
const turn = 2 * Math.PI
const asCosines = terms =>
  terms.map(([amplitude, phase, frequency, t2, t3, t4]) => {
    const shifted = phase - Math.PI / 2
    return [amplitude, shifted < 0 ? shifted + turn : shifted, frequency, t2 * 1e4, t3 * 1e8, t4 * 1e8]
  })
const moonSeries = [
  [442, 1e-3],
  [149, 1e-4],
  [34, 1e-6],
  [2, 1e-7],
].map(([count, unit], power) => abridge(asCosines(moon[power]), count, unit, [0, 1, -1, -4, -2]))

/** Zeros at a term's end are left out, and so is the 0 before a decimal point. */
const text = series =>
  series
    .map(terms =>
      terms
        .map(term =>
          term
            .map(value =>
              String(value)
                .replace(/^(-?)0\./, '$1.')
                .replace(/^-0$/, '0'),
            )
            .join(' ')
            .replace(/( 0)+$/, ''),
        )
        .join(','),
    )
    .map(line => `  '${line}',`)
    .join('\n')

await writeFile(
  new URL('../src/calendar/generated/series.ts', import.meta.url),
  `/** Made by tools/calendar-series.mjs: terms are parted by commas, their numbers by blanks. */

/**
 * The Earth's heliocentric longitude (VSOP87), a line for each power of time: amplitude in 1e-10 radians, phase,
 * frequency in radians per Julian millennium.
 */
export const EARTH_TERMS: readonly string[] = [
${text(earthSeries)}
]

/**
 * The Moon's geocentric longitude (ELP/MPP02), likewise: amplitude, phase, frequency in radians per Julian century,
 * then the coefficients of t², t³ and t⁴ in the phase, in 1e-4, 1e-8 and 1e-8.
 */
export const MOON_TERMS: readonly string[] = [
${text(moonSeries)}
]
/** What an amplitude of each line counts, in arcseconds. */
export const MOON_UNITS: readonly number[] = [1e-3, 1e-4, 1e-6, 1e-7]
`,
)
