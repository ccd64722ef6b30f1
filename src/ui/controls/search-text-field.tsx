/** The search bar of the notes list: a text, a school and a notebook, the last two shown as chips in the field. */
import {
  AppstoreOutline,
  CloseCircleFill,
  DownCircleOutline,
  RightOutline,
  SearchOutline,
  TagOutline,
} from 'antd-mobile-icons'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { fontSize } from '../look/theme'
import { showPopup } from '../overlays/popup'
import { type NoteSearchCriteria, type NoteType, toggleNotebook, toggleNoteType } from './note-search'
import styles from './search-text-field.module.css'
import { isComposing } from './text-fields'

const CLEARING_DELAY = 300

export interface SearchTextFieldProps {
  readonly criteria: NoteSearchCriteria
  /** The schools and other kinds of notes, in their order. */
  readonly types: readonly NoteType[]
  readonly notebooks: readonly { readonly id: string; readonly title: string }[]
  /** A filter was chosen or removed, a text confirmed or emptied: search by this now. */
  readonly onSearch: (criteria: NoteSearchCriteria) => void
  readonly onManage: () => void
}

export function SearchTextFieldWidget(props: SearchTextFieldProps) {
  const { criteria, types, notebooks, onSearch } = props
  const bar = useRef<HTMLDivElement>(null)
  const input = useRef<HTMLInputElement>(null)
  const [typed, setTyped] = useState(criteria.searchText)
  const composing = useRef(false)
  const latest = useRef(props)
  latest.current = props

  // Only a search text that has changed is taken over; what is being typed stays.
  useEffect(() => {
    if (!composing.current) setTyped(criteria.searchText)
  }, [criteria.searchText])

  useEffect(() => {
    if (typed !== '') return
    const timer = setTimeout(() => {
      const now = latest.current
      if (now.criteria.searchText !== '') now.onSearch({ ...now.criteria, searchText: '' })
    }, CLEARING_DELAY)
    return () => clearTimeout(timer)
  }, [typed])

  const type = types.find(({ code }) => code === criteria.noteType)
  const notebook = notebooks.find(({ id }) => id === criteria.notebookId)
  const openFilters = () => {
    void showPopup(
      bar.current!,
      close => (
        <FilterPanel
          {...latest.current}
          close={close}
          onSearch={chosen => {
            close()
            onSearch(chosen)
          }}
        />
      ),
      // Covers the row of schools.
      { shift: -(fontSize('s1') + 28) },
    )
  }

  return (
    <div ref={bar} className={styles.widget}>
      <form
        className={styles.bar}
        onSubmit={event => {
          event.preventDefault()
          input.current?.blur()
          onSearch({ ...criteria, searchText: typed })
        }}
      >
        {type || notebook ? (
          <div className={styles.chips}>
            {type && (
              <Chip icon={<AppstoreOutline />} onRemove={() => onSearch({ ...criteria, noteType: -1 })}>
                {type.label}
              </Chip>
            )}
            {notebook && (
              <Chip icon={<TagOutline />} onRemove={() => onSearch({ ...criteria, notebookId: undefined })}>
                {notebook.title}
              </Chip>
            )}
          </div>
        ) : (
          <SearchOutline className={styles.icon} />
        )}
        <input
          ref={input}
          className={styles.input}
          type="search"
          enterKeyHint="search"
          autoComplete="off"
          value={typed}
          placeholder={type || notebook ? undefined : '搜索类型、标签、断语等'}
          onChange={event => setTyped(event.target.value)}
          onCompositionStart={() => {
            composing.current = true
          }}
          onCompositionEnd={() => {
            composing.current = false
          }}
          onKeyDown={event => {
            // This Enter ends a word of the input method, not the search text.
            if (event.key === 'Enter' && isComposing(event.nativeEvent)) event.preventDefault()
          }}
        />
      </form>
      <div className={styles.types}>
        {types.map(({ code, label }) => (
          <button
            key={code}
            type="button"
            className={styles.type}
            onClick={() => onSearch(toggleNoteType(criteria, code))}
          >
            {label}
          </button>
        ))}
        <button type="button" className={styles.more} aria-label="筛选" onClick={openFilters}>
          <DownCircleOutline />
        </button>
      </div>
    </div>
  )
}

function Chip(props: {
  readonly icon: ReactNode
  readonly onRemove: () => void
  readonly children: ReactNode
}) {
  return (
    <button type="button" className={styles.chip} onClick={props.onRemove}>
      {props.icon}
      {props.children}
      <CloseCircleFill className={styles.remove} />
    </button>
  )
}

function FilterPanel(props: SearchTextFieldProps & { readonly close: () => void }) {
  const { criteria, types, notebooks, onSearch } = props
  return (
    <div className={styles.panel}>
      <div className={styles.panelHead}>
        <AppstoreOutline />
        类型
        <button type="button" className={styles.more} aria-label="收起" onClick={props.close}>
          <DownCircleOutline className={styles.turned} />
        </button>
      </div>
      <div className={styles.choices}>
        {types.map(({ code, label }) => (
          <button
            key={code}
            type="button"
            className={styles.choice}
            aria-pressed={code === criteria.noteType}
            onClick={() => onSearch(toggleNoteType(criteria, code))}
          >
            {label}
          </button>
        ))}
      </div>
      <div className={styles.panelHead}>
        <TagOutline />
        分组
        <button
          type="button"
          className={styles.manage}
          onClick={() => {
            props.close()
            props.onManage()
          }}
        >
          管理 <RightOutline />
        </button>
      </div>
      <div className={styles.choices}>
        {notebooks.map(({ id, title }) => (
          <button
            key={id}
            type="button"
            className={styles.choice}
            aria-pressed={id === criteria.notebookId}
            onClick={() => onSearch(toggleNotebook(criteria, id))}
          >
            {title}
          </button>
        ))}
      </div>
    </div>
  )
}
