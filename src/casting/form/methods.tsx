/** The ways to enter a moment that several schools share. */
import { FourPillars } from '../pickers'
import { DateRows } from './date-rows'
import styles from './form.module.css'
import { LiveTime } from './live-time'
import type { FormProps, PaipanMethodTab } from './school'

export const exactTime = (solar: number, lunar: number): PaipanMethodTab => ({
  tabName: '正时',
  paipanTypes: [solar, lunar],
  buildView: DateRows,
  keepsPlace: true,
})

export const liveTime = (solar: number, lunar: number): PaipanMethodTab => ({
  tabName: '活时',
  paipanTypes: [solar, lunar],
  buildView: LiveTime,
  needsLiveNumber: true,
})

export const fourPillars = (type: number): PaipanMethodTab => ({
  tabName: '四柱',
  paipanTypes: [type],
  buildView: PillarsByHand,
})

function PillarsByHand({ form }: FormProps) {
  return (
    <div className={styles.pillars}>
      <FourPillars pillars={form.ppItem.PaipanTypeSizhu} onChange={pillars => form.choosePillars(pillars)} />
    </div>
  )
}
