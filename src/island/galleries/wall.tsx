/** A wall of cards of different heights, in columns. */
import { type ReactNode, useMemo, useRef, useSyncExternalStore } from 'react'
import styles from './galleries.module.css'
import { placeInColumns } from './wall-columns'

export interface WallProps<T> {
  readonly entries: readonly T[]
  readonly idOf: (entry: T) => number
  readonly children: (entry: T) => ReactNode
}

export function Wall<T>({ entries, idOf, children }: WallProps<T>) {
  const count = useWallColumns()
  const cards = useRef(new Map<number, HTMLElement>())
  const last = useRef({ count, places: new Map<number, number>() })
  const columns = useMemo(() => {
    const before = last.current.count === count ? last.current.places : new Map<number, number>()
    const heightOf = (id: number) => cards.current.get(id)?.offsetHeight
    const places = placeInColumns(entries.map(idOf), count, before, heightOf)
    last.current = { count, places }
    return Array.from({ length: count }, (_, column) =>
      entries.filter(entry => places.get(idOf(entry)) === column),
    )
  }, [entries, count, idOf])
  return (
    <div className={styles.wall}>
      {columns.map((column, index) => (
        <div key={index} className={styles.column}>
          {column.map(entry => {
            const id = idOf(entry)
            return (
              <div
                key={id}
                className={styles.place}
                ref={element => {
                  if (element) cards.current.set(id, element)
                  else cards.current.delete(id)
                }}
              >
                {children(entry)}
              </div>
            )
          })}
        </div>
      ))}
    </div>
  )
}

/** How many cards stand side by side. */
export const useWallColumns = (): number =>
  useSyncExternalStore(followWindow, () => columnsFor(window.innerWidth))

const columnsFor = (width: number): number => Math.max(1, Math.round(Math.min(width, 1000) / 220))

function followWindow(listener: () => void): () => void {
  addEventListener('resize', listener)
  return () => removeEventListener('resize', listener)
}
