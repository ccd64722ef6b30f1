/** The rows that ask for the moment of a chart, and for its place where the chart goes by true solar time. */
import { Solar, twoDigits } from '../../calendar'
import { showLunarDatePicker, showPlacePicker } from '../pickers'
import { FormRow, ValueButton } from './controls'
import styles from './form.module.css'
import type { BasePaipanInputWidgetState } from './form-state'
import type { FormProps } from './school'

export function DateRows({ form }: FormProps) {
  const { isLunar } = form
  return (
    <>
      <FormRow label={isLunar ? '农历：' : '公历：'}>
        <ValueButton onPress={() => void pickMoment(form)}>
          <span data-lunar={isLunar || undefined}>{momentText(form)}</span>
        </ValueButton>
      </FormRow>
      {form.method.keepsPlace && <PlaceRows form={form} />}
    </>
  )
}

function PlaceRows({ form }: FormProps) {
  const { ppItem } = form
  const place = ppItem.getDateLocalShortName()
  const sunTime = ppItem.getRealSunDateStr()
  return (
    <>
      <FormRow label="地点：">
        <ValueButton quiet={!place} onPress={() => void pickPlace(form)}>
          <span data-long={place.length > 12 || undefined}>{place || '默认/北京时间'}</span>
        </ValueButton>
      </FormRow>
      {sunTime && (
        <FormRow label="真太阳时：">
          <span className={styles.sunTime}>{sunTime}</span>
        </FormRow>
      )}
    </>
  )
}

async function pickMoment(form: BasePaipanInputWidgetState): Promise<void> {
  const picked = await showLunarDatePicker({ currentTime: form.moment, lunarPicker: form.isLunar ? 1 : 0 })
  if (picked) form.chooseMoment(picked.time, picked.mode, picked.source)
}

async function pickPlace(form: BasePaipanInputWidgetState): Promise<void> {
  const dateCity = await showPlacePicker(form.ppItem.DateCity)
  if (dateCity !== undefined) form.choosePlace(dateCity)
}

/** 2024-03-25  09:05 or 2024年二月十六  09:05 */
export function momentText({
  moment,
  isLunar,
}: Pick<BasePaipanInputWidgetState, 'moment' | 'isLunar'>): string {
  const { year, month, day, hour, minute } = moment
  const date = isLunar ? lunarText(Solar.fromYmd(year, month, day)) : civilDateText(year, month, day)
  return `${date}  ${twoDigits(hour)}:${twoDigits(minute)}`
}

function lunarText(date: Solar): string {
  const lunar = date.getLunar()
  return `${lunar.getYear()}年${lunar.getMonthInChinese()}月${lunar.getDayInChinese()}`
}

export const civilDateText = (year: number, month: number, day: number): string =>
  `${year}-${twoDigits(month)}-${twoDigits(day)}`
