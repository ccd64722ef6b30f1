/** The row of page numbers under a paged list. */
import styles from './pagination.module.css'

export interface PaginationProps {
  readonly numberOfPages: number
  /** Counts from 1. */
  readonly currentPage: number
  readonly visiblePagesCount?: number
  readonly onPageChanged: (page: number) => void
}

export function Pagination(props: PaginationProps) {
  const { numberOfPages, currentPage, visiblePagesCount = 5 } = props
  const [start, end] = visiblePages(numberOfPages, currentPage, visiblePagesCount)
  return (
    <nav className={styles.pages}>
      {Array.from({ length: end - start + 1 }, (_, index) => start + index).map(page => (
        <button
          key={page}
          type="button"
          aria-current={page === currentPage ? 'page' : undefined}
          onClick={() => props.onPageChanged(page)}
        >
          {page}
        </button>
      ))}
    </nav>
  )
}

/** The first and the last page shown: the current one stands in the middle, as far as the ends allow. */
export function visiblePages(count: number, current: number, visible: number): readonly [number, number] {
  const start = Math.max(1, Math.min(current - Math.floor(visible / 2), count - visible + 1))
  return [start, Math.min(count, start + visible - 1)]
}
