/** The sheet that asks for one moment: by solar or lunar date, as twelve digits, or by its four pillars. */
import { useRef, useState } from 'react'
import type { CivilTime } from '../../calendar'
import { digitsOnly, feel, openModalBottomSheet, showCentre, showErrorMessage } from '../../ui'
import { DatePickerState, type MomentSource, type PickerMode } from './date-picker-state'
import { FourPillars } from './four-pillars'
import styles from './lunar-date-picker.module.css'
import { type CommonPickerModel, HOUR_TEXTS, MINUTE_TEXTS } from './picker-models'
import { Wheel, Wheels } from './wheel'
import { landWheels, type WheelMotion } from './wheel-motion'

export interface LunarDatePickerOptions {
  /** The moment shown at first. */
  readonly currentTime: CivilTime
  /** The wheels shown at first: 0 solar, 1 lunar. */
  readonly lunarPicker?: 0 | 1
  /** False: only the date is asked for; hour and minute stay those of `currentTime`. */
  readonly showTime?: boolean
}

export interface PickedMoment {
  readonly time: CivilTime
  /** How it was chosen: 0 by solar date, 1 by lunar date, 2 by its four pillars. */
  readonly mode: PickerMode
  readonly source: MomentSource
}

const GROUND = 'var(--card-solid)'

const MODES = ['公历', '农历', '四柱'] as const

/** Gives the chosen moment; nothing when the picker was closed without one. */
export function showLunarDatePicker(options: LunarDatePickerOptions): Promise<PickedMoment | undefined> {
  return openModalBottomSheet<PickedMoment>(close => <LunarDatePicker options={options} close={close} />, {
    heightFactor: 'content',
    disableEvent: true,
    background: GROUND,
  })
}

function LunarDatePicker(props: {
  readonly options: LunarDatePickerOptions
  readonly close: (picked: PickedMoment) => void
}) {
  const { close } = props
  const { currentTime, lunarPicker = 0, showTime = true } = props.options
  const [state] = useState(() => new DatePickerState(currentTime, lunarPicker, showTime))
  const [wheels] = useState(() => new Set<WheelMotion>())
  const [, redraw] = useState(0)
  const entry = useRef<HTMLInputElement>(null)
  const { mode, pickerModel: model } = state

  const show = (apply: () => void): void => {
    apply()
    redraw(count => count + 1)
  }
  const change = (apply: () => void): void => {
    show(apply)
    entry.current?.blur()
  }
  /** What a button does to the moment begins with the one that the wheels show. */
  const press = (apply: () => void): void => {
    landWheels(wheels)
    change(apply)
  }

  /** The wheels follow a whole entry at once: who then taps "确定" gets the moment that was typed. */
  const follow = (text: string): void => {
    landWheels(wheels)
    // A wheel that comes to rest takes the keyboard away.
    entry.current?.focus()
    show(() => state.searchTime(text))
  }
  const search = (text: string): void =>
    press(() => {
      const fault = state.searchTime(text)
      if (fault) showErrorMessage(fault)
    })

  const findMoments = async (): Promise<void> => {
    entry.current?.blur()
    const time = await chooseMoment(state)
    if (time) close({ time, mode: 2, source: 'user' })
  }

  const confirm = (): void => {
    feel()
    if (mode === 2) {
      void findMoments()
      return
    }
    landWheels(wheels)
    if (state.fault) showErrorMessage(state.fault)
    else close({ time: state.pickerModel.finalTime, mode, source: state.source })
  }

  const wheel = (
    label: string,
    rows: readonly string[],
    index: number,
    turn: (model: CommonPickerModel, row: number) => void,
  ) => (
    <Wheel
      key={label}
      label={label}
      share={label === '年' ? 4 : 3}
      rows={rows}
      index={index}
      wheels={wheels}
      onChange={row => change(() => state.turn(shown => turn(shown, row)))}
    />
  )

  return (
    <div className={styles.picker}>
      <div className={styles.bar}>
        <div className={styles.modes} role="tablist">
          {MODES.map((name, value) => (
            <button
              key={name}
              type="button"
              role="tab"
              aria-selected={mode === value}
              onClick={() => press(() => state.onLunarChange(value as PickerMode))}
            >
              {name}
            </button>
          ))}
        </div>
        <button
          type="button"
          className={styles.now}
          onClick={() => {
            feel()
            press(() => state.resetNowDateByLunarType())
          }}
        >
          今
        </button>
        <button type="button" className={styles.confirm} onClick={confirm}>
          确定
        </button>
      </div>
      <div className={styles.body}>
        <DigitsEntry
          field={entry}
          hidden={mode !== 0}
          hint={showTime ? '格式：年月日时分(199303270255)' : '格式：年月日(19930327)'}
          onTyped={follow}
          onSubmit={search}
        />
        {mode === 2 ? (
          <div className={styles.pillars}>
            <FourPillars
              pillars={state.sizhuInit}
              onChange={pillars =>
                show(() => {
                  state.sizhuInit = pillars
                })
              }
            />
            <button type="button" className={styles.search} onClick={() => void findMoments()}>
              时间反查
            </button>
            <div className={styles.range}>时间范围 ( 1700 ~ 至今 )</div>
          </div>
        ) : (
          <div className={styles.columns}>
            {/* A new calendar has new wheels. */}
            <Wheels key={mode} ground={GROUND}>
              {wheel('年', model.leftList, model.currentLeftIndex, (shown, row) => shown.setLeftIndex(row))}
              {wheel('月', model.middleList, model.currentMiddleIndex, (shown, row) =>
                shown.setMiddleIndex(row),
              )}
              {wheel('日', model.rightList, model.currentRightIndex, (shown, row) =>
                shown.setRightIndex(row),
              )}
              {showTime &&
                wheel('时', HOUR_TEXTS, model.currentHourIndex, (shown, row) => {
                  shown.currentHourIndex = row
                })}
              {showTime &&
                wheel('分', MINUTE_TEXTS, model.currentMinuteIndex, (shown, row) => {
                  shown.currentMinuteIndex = row
                })}
            </Wheels>
          </div>
        )}
      </div>
    </div>
  )
}

/** Takes a moment as digits. */
function DigitsEntry(props: {
  readonly field: { readonly current: HTMLInputElement | null }
  readonly hidden: boolean
  readonly hint: string
  /** Told after every digit. */
  readonly onTyped: (text: string) => void
  readonly onSubmit: (text: string) => void
}) {
  const [text, setText] = useState('')
  const take = (typed: string): void => {
    const entered = digitsOnly(typed).slice(0, 12)
    setText(entered)
    props.onTyped(entered)
  }
  return (
    <form
      className={styles.entry}
      hidden={props.hidden}
      onSubmit={event => {
        event.preventDefault()
        props.onSubmit(text)
      }}
    >
      <input
        ref={props.field}
        value={text}
        // An input method's text is left alone until it is finished.
        onChange={({ target, nativeEvent }) =>
          (nativeEvent as InputEvent).isComposing ? setText(target.value) : take(target.value)
        }
        onCompositionEnd={event => take(event.currentTarget.value)}
        inputMode="numeric"
        enterKeyHint="done"
        autoComplete="off"
        aria-label="年月日时分"
        placeholder={props.hint}
      />
      <button type="submit" disabled={text === ''}>
        识别
      </button>
    </form>
  )
}

/** Lets the user choose among the moments that bear the pillars. */
async function chooseMoment(state: DatePickerState): Promise<CivilTime | undefined> {
  const moments = state.findMoments()
  if (moments.length === 0) {
    showErrorMessage('当前八字时间不存在！')
    return undefined
  }
  return showCentre<CivilTime>(choose => (
    <div className={styles.moments}>
      <div className={styles.momentsTitle}>
        请选择时间: <span>{state.pillars.join(' ')}</span>
      </div>
      {moments.map(moment => (
        <button
          key={momentText(moment)}
          type="button"
          className={styles.moment}
          onClick={() => choose(moment)}
        >
          {momentText(moment)}
        </button>
      ))}
    </div>
  ))
}

/** 1993年3月27日 2时0分 */
const momentText = ({ year, month, day, hour, minute }: CivilTime): string =>
  `${year}年${month}月${day}日 ${hour}时${minute}分`
