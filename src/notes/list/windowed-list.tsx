/** A list that draws only the rows on the screen and near it. A row that stays in sight is not drawn again. */
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { ListWindow } from './list-window'
import styles from './windowed-list.module.css'

export interface WindowedListProps<T> {
  readonly items: readonly T[]
  readonly keyOf: (item: T) => number
  /** The element that scrolls; the list lies in it. */
  readonly scroller: RefObject<HTMLElement | null>
  /** How high a row is, about. */
  readonly rowHeight: number
  readonly children: (item: T) => ReactNode
}

export function WindowedList<T>(props: WindowedListProps<T>) {
  const { items, keyOf, scroller } = props
  const list = useRef<HTMLDivElement>(null)
  const [, setTurn] = useState(0)
  const [{ rows, follow, measureRow }] = useState(() => {
    const window = new ListWindow(keyOf, props.rowHeight, globalThis.innerHeight)
    return connect(window, scroller, list, () => setTurn(turn => turn + 1))
  })
  if (rows.items !== items) rows.setItems(items)

  useEffect(follow, [follow])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another list may have moved the row at the upper edge
  useLayoutEffect(() => {
    const moved = rows.takeMoved()
    const row = moved && list.current!.querySelector(`[data-row="${moved.index}"]`)
    if (!row) return
    const frame = scroller.current!
    frame.scrollTop += row.getBoundingClientRect().top - frame.getBoundingClientRect().top + moved.hidden
  }, [items, rows, scroller])

  return (
    <div ref={list}>
      <div style={{ height: rows.offsetOf(rows.first) }} />
      {Array.from({ length: rows.end - rows.first }, (_, place) => {
        const index = rows.first + place
        const item = items[index]
        return (
          <div key={keyOf(item)} ref={measureRow} data-row={index} className={styles.row}>
            {props.children(item)}
          </div>
        )
      })}
      <div style={{ height: rows.height - rows.offsetOf(rows.end) }} />
    </div>
  )
}

/** Tells the window how far the list is scrolled and how high its rows are, and draws anew when it has moved on. */
function connect<T>(
  rows: ListWindow<T>,
  scroller: RefObject<HTMLElement | null>,
  list: RefObject<HTMLElement | null>,
  redraw: () => void,
) {
  const show = (): boolean => {
    if (!scroller.current || !list.current) return false
    const { top, height } = scroller.current.getBoundingClientRect()
    return rows.show(top - list.current.getBoundingClientRect().top, height)
  }
  const observer = new ResizeObserver(entries => {
    for (const { target, borderBoxSize } of entries) {
      rows.measured(Number((target as HTMLElement).dataset.row), borderBoxSize[0].blockSize)
    }
    if (show()) redraw()
  })
  return {
    rows,
    measureRow(row: HTMLElement | null) {
      if (!row) return
      observer.observe(row)
      return () => observer.unobserve(row)
    },
    follow() {
      // At once: a frame later the finger may be beyond the rows that are there.
      const onScroll = () => show() && flushSync(redraw)
      const frame = scroller.current!
      frame.addEventListener('scroll', onScroll, { passive: true })
      window.addEventListener('resize', onScroll)
      return () => {
        frame.removeEventListener('scroll', onScroll)
        window.removeEventListener('resize', onScroll)
      }
    },
  }
}
