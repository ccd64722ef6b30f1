/**
 * Places for true solar time: the table of all districts with their coordinates, and the place that a note names
 * in its `DateCity` text.
 */
import { logger } from '../base'

/** A place as the place picker writes it. */
export interface DateCity {
  readonly provinceName: string
  readonly cityName: string
  readonly areaName: string
  readonly provinceId?: string
  readonly cityId?: string
  readonly areaId: string
}

export interface District {
  readonly id: number
  readonly name: string
  readonly longitude: number
  readonly latitude: number
}

export interface Prefecture {
  readonly id: number
  readonly name: string
  readonly districts: readonly District[]
}

export interface Province {
  readonly id: number
  readonly name: string
  readonly prefectures: readonly Prefecture[]
}

/** Provinces, prefectures and districts are numbered in one run. */
const FIRST_PREFECTURE = 35
const FIRST_DISTRICT = 426

let loading: Promise<readonly Province[]> | undefined
let districtsByName: ReadonlyMap<string, readonly District[]> | undefined

/**
 * Reads the table of districts, once. Whoever computes true solar time awaits it first. The note store does so while it
 * opens; forms and charts come `withDistricts`.
 */
export function loadDistricts(): Promise<readonly Province[]> {
  loading ??= import('./data/districts.json').then(
    module => {
      const provinces = readProvinces(module.default as unknown as ProvinceRow[])
      const byName = new Map<string, District[]>()
      for (const district of provinces.flatMap(province =>
        province.prefectures.flatMap(city => city.districts),
      )) {
        const known = byName.get(district.name)
        if (known) known.push(district)
        else byName.set(district.name, [district])
      }
      districtsByName = byName
      return provinces
    },
    error => {
      loading = undefined
      throw error
    },
  )
  return loading
}

/** Brings a screen together with the districts, so that it can reckon with true solar time from its first frame. */
export async function withDistricts<T>(screen: Promise<T>): Promise<T> {
  const [loaded] = await Promise.all([screen, loadDistricts()])
  return loaded
}

/** The district of that id and name or, since other devices may number them otherwise, its nearest namesake. */
export function findDistrict(areaId: string, areaName: string): District | undefined {
  if (!districtsByName) throw new Error('The districts have not been loaded: await loadDistricts() first.')
  const distance = ({ id }: District) => Math.abs(id - Number(areaId)) || 0
  return districtsByName
    .get(areaName)
    ?.reduce((nearest, district) => (distance(district) < distance(nearest) ? district : nearest))
}

/** The place in a `DateCity` text; nothing for an empty text and for one that is no JSON record. */
export function readDateCity(text: string): DateCity | undefined {
  if (!text) return undefined
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === 'object' && value !== null && !Array.isArray(value)
      ? (value as DateCity)
      : undefined
  } catch (error) {
    logger.warn('A note names an unreadable place', error)
    return undefined
  }
}

/** The `DateCity` text of a chosen district. */
export function writeDateCity(province: Province, city: Prefecture, area: District): string {
  return JSON.stringify({
    provinceName: province.name,
    cityName: city.name,
    areaName: area.name,
    provinceId: String(province.id),
    cityId: String(city.id),
    areaId: String(area.id),
  } satisfies DateCity)
}

export function placeText({ provinceName, cityName, areaName }: DateCity): string {
  if (provinceName === '澳门' || provinceName === '香港') return `${provinceName}特别行政区`
  return [provinceName, cityName, areaName].join('/')
}

/** [[province], [prefecture, "district longitude latitude", …], …] */
type ProvinceRow = readonly [readonly [string], ...(readonly string[])[]]

function readProvinces(rows: readonly ProvinceRow[]): Province[] {
  let prefectureId = FIRST_PREFECTURE
  let districtId = FIRST_DISTRICT
  return rows.map(([[provinceName], ...prefectures], index) => ({
    id: index + 1,
    name: provinceName,
    prefectures: prefectures.map(([name, ...districts]) => ({
      id: prefectureId++,
      name,
      districts: districts.map(row => {
        const [districtName, longitude, latitude] = row.split(' ')
        return {
          id: districtId++,
          name: districtName,
          longitude: Number(longitude),
          latitude: Number(latitude),
        }
      }),
    })),
  }))
}
