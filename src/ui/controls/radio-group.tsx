/** The round single-choice buttons of the chart half. */
import { CheckOutline } from 'antd-mobile-icons'
import { createContext, type ReactNode, useContext, useState } from 'react'
import styles from './radio-group.module.css'

interface RadioGroupScope {
  readonly value: unknown
  readonly onChange: (value: unknown) => void
}

const Scope = createContext<RadioGroupScope | undefined>(undefined)

/** Keeps the chosen value from `initialValue` on, unless the caller keeps it and gives it as `value`. */
export function ChartRadioGroup<T>(props: {
  readonly initialValue?: T
  readonly value?: T
  readonly onChanged?: (value: T) => void
  readonly children: ReactNode
}) {
  const [own, setOwn] = useState(props.initialValue)
  const onChange = (value: unknown) => {
    setOwn(value as T)
    props.onChanged?.(value as T)
  }
  return (
    <Scope value={{ value: props.value ?? own, onChange }}>
      <div role="radiogroup" className={styles.group}>
        {props.children}
      </div>
    </Scope>
  )
}

export function ChartRadio<T>({ value, children }: { readonly value: T; readonly children: ReactNode }) {
  const group = useContext(Scope)
  if (!group) throw new Error('A ChartRadio stands in a ChartRadioGroup.')
  return (
    <button
      type="button"
      role="radio"
      aria-checked={group.value === value}
      className={styles.radio}
      onClick={() => group.onChange(value)}
    >
      <span className={styles.mark}>
        <CheckOutline />
      </span>
      {children}
    </button>
  )
}
