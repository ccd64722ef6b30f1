import { SearchOutline } from 'antd-mobile-icons'
import { text } from '../ui'
import styles from './console.module.css'

export function SearchField(props: {
  readonly value: string
  readonly onChanged: (text: string) => void
  /** Called with the text when the keyboard's search key is pressed. */
  readonly onSubmitted?: (text: string) => void
}) {
  return (
    <form
      className={styles.search}
      role="search"
      onSubmit={event => {
        event.preventDefault()
        props.onSubmitted?.(props.value)
      }}
    >
      <SearchOutline />
      <input
        type="search"
        enterKeyHint="search"
        aria-label={text('search')}
        placeholder={text('search')}
        value={props.value}
        onChange={event => props.onChanged(event.target.value)}
      />
    </form>
  )
}
