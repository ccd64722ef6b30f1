/** The picker of a place: province, city and district, for true solar time. */
import { findDistrict, loadDistricts, type Province, readDateCity, writeDateCity } from '../../notes'
import { openModalPicker, type PickerRow } from './modal-picker'

/** Stands before the provinces: the moment is taken as it is. */
const DEFAULT_ROW: PickerRow = { text: '默认', children: [{ text: '北京时间' }] }

/**
 * Opens on the place of a note's `DateCity` text. Gives the text of the chosen place, an empty one for the default, and
 * nothing when the user cancels.
 */
export async function showPlacePicker(dateCity = ''): Promise<string | undefined> {
  const provinces = await loadDistricts()
  const picked = await openModalPicker([DEFAULT_ROW, ...provinces.map(rowOf)], {
    title: '地点',
    selecteds: positionsOf(provinces, dateCity),
    labels: ['省', '市', '区县'],
    shares: [2, 3, 4],
    size: 'small',
    background: 'var(--sheet-background)',
  })
  if (!picked) return undefined
  const [row, cityIndex, areaIndex] = picked as [number, number, number]
  if (row === 0) return ''
  const province = provinces[row - 1]
  const city = province.prefectures[cityIndex]
  return writeDateCity(province, city, city.districts[areaIndex])
}

const rowOf = ({ name, prefectures }: Province): PickerRow => ({
  text: name,
  children: prefectures.map(city => ({
    text: city.name,
    children: city.districts.map(district => ({ text: district.name })),
  })),
})

function positionsOf(provinces: readonly Province[], dateCity: string): readonly number[] {
  const place = readDateCity(dateCity)
  const district = place && findDistrict(place.areaId, place.areaName)
  if (!district) return [0, 0, 0]
  const province = provinces.findIndex(({ prefectures }) =>
    prefectures.some(({ districts }) => districts.includes(district)),
  )
  const { prefectures } = provinces[province]
  const city = prefectures.findIndex(({ districts }) => districts.includes(district))
  return [province + 1, city, prefectures[city].districts.indexOf(district)]
}
