/** Three buttons that step through time by two hours, and back to where the chart stands. */
import { LeftOutline, RedoOutline, RightOutline } from 'antd-mobile-icons'
import { feel } from '../../ui'
import type { BaseNoteWidgetState } from './base-note-widget-state'
import styles from './date-change-button.module.css'

export function DateChangeButton({
  view,
}: {
  readonly view: Pick<BaseNoteWidgetState, 'stepHours' | 'restoreMoment'>
}) {
  const press = (action: () => void) => () => {
    feel()
    action()
  }
  return (
    <div className={styles.row}>
      <button type="button" aria-label="上一时辰" onClick={press(() => view.stepHours(-2))}>
        <LeftOutline />
      </button>
      <button type="button" aria-label="还原时间" onClick={press(() => view.restoreMoment())}>
        <RedoOutline />
      </button>
      <button type="button" aria-label="下一时辰" onClick={press(() => view.stepHours(2))}>
        <RightOutline />
      </button>
    </div>
  )
}
