/** The rows of 活时: a number or a two-hour period that the enquirer names or draws, and the moment. */
import { BRANCHES, type BranchIndex } from '../../calendar'
import { digitsOnly, feel, leaveTextField } from '../../ui'
import { FormRow, InputEditor, Menu, type MenuItem } from './controls'
import { DateRows } from './date-rows'
import styles from './form.module.css'
import type { LiveKind } from './form-state'
import type { FormProps } from './school'

const KINDS: readonly MenuItem<LiveKind>[] = [
  { value: 0, text: '报数' },
  { value: 1, text: '时辰' },
]

const HOURS: readonly MenuItem<BranchIndex | undefined>[] = [
  { value: undefined, text: '无' },
  ...BRANCHES.map((text, value) => ({ value, text })),
]

/** Longer numbers could not be kept exactly. */
const MOST_DIGITS = 15

export function LiveTime({ form }: FormProps) {
  const draw = () => {
    feel()
    leaveTextField()
    form.drawLiveElement()
  }
  return (
    <>
      <FormRow label="类型：">
        <Menu
          label="类型："
          value={form.lastRandomPaipanType}
          items={KINDS}
          onChosen={kind => form.chooseLiveKind(kind)}
        />
        <span className={styles.liveElement}>
          {form.lastRandomPaipanType === 0 ? (
            <InputEditor
              label="报数"
              hint="点击输入"
              value={form.baoshuText}
              filter={digitsOnly}
              isNumber
              maxLength={MOST_DIGITS}
              onChanged={text => form.enterLiveNumber(text)}
            />
          ) : (
            <Menu
              label="时辰："
              value={form.selectedShiChen}
              items={HOURS}
              onChosen={branch => form.chooseLiveHour(branch)}
            />
          )}
        </span>
        <button type="button" className={styles.dice} onClick={draw}>
          随机 <Die />
        </button>
      </FormRow>
      <DateRows form={form} />
    </>
  )
}

/** Drawn, for not every device has a sign for it. */
function Die() {
  return (
    <svg role="img" aria-label="🎲" viewBox="0 0 20 20" fill="currentColor">
      <rect x="2" y="2" width="16" height="16" rx="4" fill="none" stroke="currentColor" strokeWidth="1.4" />
      {[6.5, 10, 13.5].map(place => (
        <circle key={place} cx={place} cy={place} r="1.5" />
      ))}
      <circle cx="13.5" cy="6.5" r="1.5" />
      <circle cx="6.5" cy="13.5" r="1.5" />
    </svg>
  )
}
