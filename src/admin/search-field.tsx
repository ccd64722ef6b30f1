import { SearchOutline } from 'antd-mobile-icons'
import { text } from '../ui'
import styles from './console.module.css'

export function SearchField(props: {
  readonly value: string
  readonly onChanged: (text: string) => void
  /** Called when the keyboard's search key is pressed. */
  readonly onSubmitted?: () => void
}) {
  return (
    <form
      className={styles.search}
      role="search"
      onSubmit={event => {
        event.preventDefault()
        props.onSubmitted?.()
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
