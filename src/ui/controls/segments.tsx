/** A few short words side by side, of which one is chosen. */
import { Segmented } from 'antd-mobile'
import styles from './segments.module.css'

/** What lies around it may set `--segments-ground`, `--segments-thumb`, `--segments-inset` and `--segments-height`. */
export function Segments<T extends string>(props: {
  readonly options: readonly T[]
  readonly value: T
  readonly onChange: (value: T) => void
}) {
  return (
    <Segmented
      className={styles.segments}
      options={[...props.options]}
      value={props.value}
      onChange={value => props.onChange(value as T)}
    />
  )
}
