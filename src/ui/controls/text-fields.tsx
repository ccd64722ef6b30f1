/** The text fields and settings rows of the forms. */
import { EyeInvisibleOutline, EyeOutline, RightOutline } from 'antd-mobile-icons'
import {
  type CSSProperties,
  type FocusEventHandler,
  type HTMLAttributes,
  type ReactNode,
  type Ref,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import styles from './text-fields.module.css'

export type LabelPosition = 'left' | 'top' | 'inner'

export interface EnhancedTextFieldProps {
  /** The text, when the caller keeps it; without it the field keeps its own, from `initValue` on. */
  readonly value?: string
  readonly initValue?: string
  readonly onChanged?: (text: string) => void
  readonly labelText?: string
  readonly labelPosition?: LabelPosition
  readonly labelWidth?: number
  readonly labelFontSize?: number
  readonly labelSuffix?: ReactNode
  readonly labelHelpWidget?: ReactNode
  readonly hintText?: string
  readonly fontSize?: number
  readonly maxLength?: number
  readonly minLines?: number
  readonly maxLines?: number
  readonly showCounter?: boolean
  readonly inputMode?: HTMLAttributes<HTMLElement>['inputMode']
  /** Takes away what must not be typed, for example all but digits. */
  readonly inputFormatter?: (text: string) => string
  readonly textAlign?: 'start' | 'end'
  /** A secret that is no password: dots in its place, and no browser fills it in or offers to keep it. */
  readonly obscureText?: boolean
  readonly readOnly?: boolean
  readonly autoFocus?: boolean
  readonly withBackground?: boolean
  readonly suffixIcon?: ReactNode
  readonly middleWidget?: ReactNode
  readonly bottomButton?: ReactNode
  readonly onBottomButtonPressed?: () => void
  readonly onFocusChange?: (focused: boolean) => void
  readonly onSubmitted?: (text: string) => void
  readonly inputRef?: Ref<HTMLInputElement | HTMLTextAreaElement>
}

/** For `inputFormatter`: numbers only. */
export function digitsOnly(text: string): string {
  return text.replace(/\D/g, '')
}

export function EnhancedTextField(props: EnhancedTextFieldProps) {
  const { labelText, labelPosition = 'left' } = props
  const id = useId()
  if (labelText === undefined) return <Field {...props} id={id} />
  const label = (
    <label
      htmlFor={id}
      className={styles.label}
      style={{ fontSize: props.labelFontSize ?? (labelPosition === 'inner' ? 12 : 16) }}
    >
      <span className={styles.labelText}>{labelText}</span>
      {props.labelSuffix}
    </label>
  )
  if (labelPosition === 'left') {
    return (
      <div className={styles.row}>
        <div className={styles.labelColumn} style={{ width: props.labelWidth ?? 80 }}>
          {label}
        </div>
        <Field {...props} id={id} suffixIcon={props.suffixIcon ?? props.labelHelpWidget} />
      </div>
    )
  }
  return (
    <div className={styles.column} data-inner={labelPosition === 'inner' || undefined}>
      <div className={styles.labelRow}>
        {label}
        {labelPosition === 'top' && props.labelHelpWidget}
      </div>
      <Field {...props} id={id} />
    </div>
  )
}

function Field(props: EnhancedTextFieldProps & { readonly id: string }) {
  const { maxLength, showCounter, middleWidget, bottomButton, value } = props
  const [own, setOwn] = useState(props.initValue ?? '')
  const shown = value ?? own
  const corner = (showCounter || bottomButton !== undefined) && middleWidget === undefined
  const multiline =
    (props.maxLines ?? (props.minLines ?? 1) + 1) > 1 && !props.obscureText && !props.inputMode

  const change = (typed: string, composing: boolean) => {
    // Filters wait until the input method has finished its word.
    const next = composing || !props.inputFormatter ? typed : props.inputFormatter(typed)
    if (value === undefined) setOwn(next)
    props.onChanged?.(next)
  }
  const shared = {
    id: props.id,
    value: shown,
    placeholder: props.hintText,
    maxLength,
    readOnly: props.readOnly,
    autoFocus: props.autoFocus,
    inputMode: props.inputMode,
    className: styles.input,
    style: { fontSize: props.fontSize ?? 16, textAlign: props.textAlign } as CSSProperties,
    onFocus: (() => props.onFocusChange?.(true)) as FocusEventHandler,
    onBlur: (() => props.onFocusChange?.(false)) as FocusEventHandler,
  }
  return (
    <div
      className={styles.field}
      data-filled={props.withBackground || undefined}
      data-corner={corner || undefined}
    >
      <div className={styles.fieldRow}>
        {multiline ? (
          <GrowingArea
            {...shared}
            minLines={props.minLines ?? 1}
            maxLines={props.maxLines}
            inputRef={props.inputRef as Ref<HTMLTextAreaElement>}
            onText={change}
          />
        ) : (
          <input
            {...shared}
            ref={props.inputRef as Ref<HTMLInputElement>}
            type="text"
            {...(props.obscureText && SECRET)}
            onChange={event => change(event.target.value, isComposing(event.nativeEvent))}
            onCompositionEnd={event => change(event.currentTarget.value, false)}
            onKeyDown={event => {
              if (event.key === 'Enter' && !isComposing(event.nativeEvent)) props.onSubmitted?.(shown)
            }}
          />
        )}
        {props.suffixIcon}
      </div>
      {middleWidget}
      {showCounter && (
        <span className={styles.counter}>
          {shown.length} / {maxLength}
        </span>
      )}
      {bottomButton !== undefined && (
        <button type="button" className={styles.cornerButton} onClick={props.onBottomButtonPressed}>
          {bottomButton}
        </button>
      )}
    </div>
  )
}

/** Neither the browser's spelling service nor the keyboard's word list gets to see it. */
const SECRET = {
  autoComplete: 'off',
  autoCapitalize: 'none',
  autoCorrect: 'off',
  spellCheck: false,
  'data-secret': true,
}

export function isComposing(event: Event): boolean {
  // Some keyboards report the key 229 instead.
  return (event as InputEvent).isComposing === true || (event as KeyboardEvent).keyCode === 229
}

/** Grows with its text, between its fewest and most lines. */
function GrowingArea(
  props: Omit<React.TextareaHTMLAttributes<HTMLTextAreaElement>, 'onChange'> & {
    readonly minLines: number
    readonly maxLines?: number
    readonly inputRef?: Ref<HTMLTextAreaElement>
    readonly onText: (text: string, composing: boolean) => void
  },
) {
  const { minLines, maxLines, inputRef, onText, ...rest } = props
  const area = useRef<HTMLTextAreaElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the height follows the text
  useLayoutEffect(() => {
    const element = area.current!
    element.style.height = 'auto'
    element.style.height = `${element.scrollHeight}px`
  }, [rest.value])
  return (
    <textarea
      {...rest}
      ref={element => {
        area.current = element
        if (typeof inputRef === 'function') inputRef(element)
        else if (inputRef) inputRef.current = element
      }}
      rows={minLines}
      style={{ ...rest.style, '--most-lines': maxLines } as CSSProperties}
      onChange={event => onText(event.target.value, isComposing(event.nativeEvent))}
      onCompositionEnd={event => onText(event.currentTarget.value, false)}
    />
  )
}

/** A settings row: the title on the left, the value and an arrow on the right. */
export function EnhancedInput(props: {
  readonly title: ReactNode
  readonly value: ReactNode
  readonly onTap?: () => void
  readonly insets?: string
}) {
  return (
    <button
      type="button"
      className={styles.settingsRow}
      style={{ padding: props.insets }}
      onClick={props.onTap}
    >
      <span className={styles.settingsTitle}>{props.title}</span>
      <span className={styles.settingsValue}>{props.value}</span>
      <RightOutline className={styles.arrow} />
    </button>
  )
}

export function EnhancedInputSimple(props: {
  readonly title: string
  readonly value: string
  readonly onTap?: () => void
  readonly insets?: string
}) {
  return <EnhancedInput {...props} value={<span className={styles.simpleValue}>{props.value}</span>} />
}

export interface OutlinedFieldProps {
  readonly value: string
  readonly onChanged: (text: string) => void
  readonly labelText?: string
  readonly hintText?: string
}

/** A password with an eye that shows it. */
export function PasswordField(props: OutlinedFieldProps & { readonly autoComplete?: string }) {
  const [obscured, setObscured] = useState(true)
  return (
    <OutlinedField
      {...props}
      type={obscured ? 'password' : 'text'}
      autoComplete={props.autoComplete ?? 'current-password'}
      trailing={
        <button
          type="button"
          className={styles.eye}
          aria-label={obscured ? '显示密码' : '隐藏密码'}
          onClick={() => setObscured(!obscured)}
        >
          {obscured ? <EyeInvisibleOutline /> : <EyeOutline />}
        </button>
      }
    />
  )
}

/** A field with an outline in which its label stands. */
export function OutlinedField(
  props: OutlinedFieldProps & {
    readonly type?: 'text' | 'password'
    readonly inputMode?: HTMLAttributes<HTMLElement>['inputMode']
    readonly maxLength?: number
    readonly autoComplete?: string
    readonly readOnly?: boolean
    readonly trailing?: ReactNode
  },
) {
  return (
    <label className={styles.outlined}>
      <fieldset className={styles.outline} aria-hidden="true">
        {props.labelText !== undefined && <legend>{props.labelText}</legend>}
      </fieldset>
      {props.labelText !== undefined && <span className={styles.floating}>{props.labelText}</span>}
      <input
        className={styles.input}
        type={props.type ?? 'text'}
        value={props.value}
        placeholder={props.hintText}
        inputMode={props.inputMode}
        maxLength={props.maxLength}
        autoComplete={props.autoComplete ?? 'off'}
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        readOnly={props.readOnly}
        onChange={event => props.onChanged(event.target.value)}
      />
      {props.trailing}
    </label>
  )
}
