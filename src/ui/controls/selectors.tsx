/** Choosing from lists: one item, several items, or tags. */
import { CheckOutline, CloseOutline, SearchOutline } from 'antd-mobile-icons'
import { type ReactNode, useState } from 'react'
import { COMMON_TEXTS } from '../texts/common-texts'
import { GroupListWidget } from './group-list'
import styles from './selectors.module.css'

export interface SelectorItem<T> {
  readonly title: ReactNode
  readonly value: T
  /** Whether the item fits a keyword; an item without it disappears as soon as something is typed. */
  readonly search?: (keyword: string) => boolean
}

export interface ItemSearchSelectorProps<T> {
  readonly items: readonly SelectorItem<T>[]
  /** Gives true when the sheet that holds the selector may close; the sheet takes care of that. */
  readonly onSelected: (item: SelectorItem<T>) => boolean
  readonly enableSearch?: boolean
  /** A grid in place of the list. */
  readonly horizontal?: boolean
  readonly horizontalCount?: number
  /** The present value, which gets a check mark. */
  readonly value?: T
  readonly innerPadding?: string
}

export function filterItems<T>(items: readonly SelectorItem<T>[], typed: string): readonly SelectorItem<T>[] {
  return typed === '' ? items : items.filter(item => item.search?.(typed.trim()) ?? false)
}

export function ItemSearchSelector<T>(props: ItemSearchSelectorProps<T>) {
  const { items, value, horizontal } = props
  const [typed, setTyped] = useState('')
  const mark = (item: SelectorItem<T>) =>
    value !== undefined && (
      <CheckOutline className={styles.check} data-chosen={item.value === value || undefined} />
    )

  if (horizontal) {
    return (
      <div
        className={styles.grid}
        style={{ gridTemplateColumns: `repeat(${props.horizontalCount ?? 4}, minmax(0, 1fr))` }}
      >
        {items.map((item, index) => (
          <button
            key={index}
            type="button"
            className={styles.cell}
            style={{ padding: props.innerPadding ?? '5px 0' }}
            onClick={() => props.onSelected(item)}
          >
            <span className={styles.cellTitle} data-marked={value !== undefined || undefined}>
              {item.title}
            </span>
            {mark(item)}
          </button>
        ))}
      </div>
    )
  }
  return (
    <div className={styles.selector}>
      {props.enableSearch && (
        <label className={styles.search}>
          <SearchOutline />
          <input
            value={typed}
            placeholder={COMMON_TEXTS.search}
            onChange={event => setTyped(event.target.value)}
          />
        </label>
      )}
      <GroupListWidget
        items={filterItems(items, typed)}
        groupBy={() => ''}
        showTitle={false}
        itemBuilder={item => (
          <button
            type="button"
            className={styles.row}
            style={{ padding: props.innerPadding ?? '12px 10px' }}
            onClick={() => props.onSelected(item)}
          >
            <span className={styles.rowTitle} data-marked={value !== undefined || undefined}>
              {item.title}
            </span>
            {mark(item)}
          </button>
        )}
      />
    </div>
  )
}

export function MultiItemSelector<T>(props: {
  readonly items: readonly T[]
  readonly leadingBuilder: (item: T) => ReactNode
  readonly titleBuilder: (item: T) => ReactNode
  readonly selected?: readonly T[]
  readonly onChanged: (selected: readonly T[]) => void
}) {
  const [selected, setSelected] = useState<readonly T[]>(props.selected ?? [])
  const toggle = (item: T) => {
    const next = selected.includes(item) ? selected.filter(other => other !== item) : [...selected, item]
    setSelected(next)
    props.onChanged(next)
  }
  return (
    <div className={styles.multi}>
      {props.items.map((item, index) => (
        <button
          key={index}
          type="button"
          role="checkbox"
          aria-checked={selected.includes(item)}
          className={styles.multiRow}
          onClick={() => toggle(item)}
        >
          <span className={styles.box}>
            <CheckOutline />
          </span>
          {props.leadingBuilder(item)}
          <span className={styles.multiTitle}>{props.titleBuilder(item)}</span>
        </button>
      ))}
    </div>
  )
}

/** A small chip; with `onDelete` it has a cross. */
export function Tag(props: {
  readonly text: string
  readonly backgroundColor?: string
  readonly textColor?: string
  readonly fontSize?: number
  readonly onTap?: () => void
  readonly onDelete?: () => void
}) {
  const { backgroundColor = '#9E9E9E', textColor = '#FFFFFF', fontSize = 12, onTap } = props
  return (
    <span className={styles.tag} style={{ background: backgroundColor, color: textColor, fontSize }}>
      {onTap ? (
        <button type="button" className={styles.tagText} onClick={onTap}>
          {props.text}
        </button>
      ) : (
        <span className={styles.tagText}>{props.text}</span>
      )}
      {props.onDelete && (
        <button type="button" className={styles.tagDelete} aria-label="删除" onClick={props.onDelete}>
          <CloseOutline fontSize={fontSize} />
        </button>
      )}
    </span>
  )
}
