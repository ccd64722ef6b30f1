/** The small parts that the rows of an input form are made of. */
import { DownOutline, RightOutline, UpOutline } from 'antd-mobile-icons'
import { type ReactNode, useRef } from 'react'
import { isComposing, showPopup } from '../../ui'
import styles from './form.module.css'

/** A label on the left and what belongs to it on the right. */
export function FormRow({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <div className={styles.row}>
      <span className={styles.label}>{label}</span>
      {children}
    </div>
  )
}

/** A value that a tap changes. */
export function ValueButton(props: {
  readonly onPress: () => void
  /** Whether what it opens and closes is open; without it, an arrow leads on. */
  readonly expanded?: boolean
  readonly quiet?: boolean
  readonly children: ReactNode
}) {
  const { expanded } = props
  const Arrow = expanded === undefined ? RightOutline : expanded ? UpOutline : DownOutline
  return (
    <button
      type="button"
      className={styles.value}
      data-quiet={props.quiet || undefined}
      aria-expanded={expanded}
      onClick={props.onPress}
    >
      <span className={styles.valueText}>{props.children}</span>
      <Arrow className={styles.arrow} />
    </button>
  )
}

export interface MenuItem<T> {
  readonly value: T
  readonly text: string
  /** Shown on the closed menu in place of the text. */
  readonly short?: string
}

/** A drop-down menu: its button shows the chosen item. */
export function Menu<T>(props: {
  readonly label: string
  readonly value: T
  readonly items: readonly MenuItem<T>[]
  readonly onChosen: (value: T) => void
}) {
  const { value, items } = props
  const button = useRef<HTMLButtonElement>(null)
  const open = async () => {
    const chosen = await showPopup<MenuItem<T>>(
      button.current!,
      close => (
        <div role="listbox" aria-label={props.label} className={styles.menu} ref={showChosen}>
          {items.map((item, place) => (
            <button
              key={place}
              type="button"
              role="option"
              aria-selected={item.value === value}
              className={styles.menuItem}
              onClick={() => close(item)}
            >
              {item.text}
            </button>
          ))}
        </div>
      ),
      { align: 'end' },
    )
    if (chosen) props.onChosen(chosen.value)
  }
  const shown = items.find(item => item.value === value)
  return (
    <button
      ref={button}
      type="button"
      className={styles.menuButton}
      aria-haspopup="listbox"
      aria-label={`${props.label}${shown?.text ?? ''}`}
      onClick={() => void open()}
    >
      <span className={styles.oneLine}>{shown?.short ?? shown?.text}</span>
      <DownOutline className={styles.arrow} />
    </button>
  )
}

/** A long menu opens with the chosen item in sight. */
function showChosen(menu: HTMLElement | null): void {
  const chosen = menu?.querySelector<HTMLElement>('[aria-selected=true]')
  if (menu?.parentElement && chosen) menu.parentElement.scrollTop = chosen.offsetTop - 2 * chosen.offsetHeight
}

/**
 * A text field without a frame. It keeps its own text, so that nothing is written into it while the user types; only
 * a field whose text also comes from elsewhere is given it as `value`.
 */
export function InputEditor(props: {
  readonly label: string
  readonly hint: string
  readonly initialText?: string | null
  readonly value?: string
  readonly onChanged: (text: string) => void
  /** Takes away what must not be typed. */
  readonly filter?: (text: string) => string
  readonly isNumber?: boolean
  readonly maxLength?: number
}) {
  const { value, isNumber, filter = text => text } = props
  return (
    <input
      type="text"
      className={styles.input}
      aria-label={props.label}
      placeholder={props.hint}
      defaultValue={value === undefined ? (props.initialText ?? '') : undefined}
      value={value}
      maxLength={props.maxLength}
      inputMode={isNumber ? 'numeric' : undefined}
      autoComplete="off"
      enterKeyHint="done"
      onChange={({ target, nativeEvent }) =>
        props.onChanged(isComposing(nativeEvent) ? target.value : filter(target.value))
      }
      onCompositionEnd={({ currentTarget }) => props.onChanged(filter(currentTarget.value))}
      onKeyDown={({ key, nativeEvent, currentTarget }) => {
        if (key === 'Enter' && !isComposing(nativeEvent)) currentTarget.blur()
      }}
    />
  )
}
