/** Draws lessons, transmissions and heaven plate, whose rows are data. */
import { memo } from 'react'
import { Runs } from '../frame'
import type { Cell, Row } from './tables'
import styles from './tables-view.module.css'

/** `kind` names the columns' widths. */
export const TextTable = memo(
  (props: { readonly kind: 'lessons' | 'transmissions' | 'plate'; readonly rows: readonly Row[] }) => (
    <div className={styles.table} data-kind={props.kind} data-columns={props.rows[0].length}>
      {props.rows.flatMap((row, index) =>
        row.map((cell, column) => <TableCell key={`${index}-${column}`} cell={cell} />),
      )}
    </div>
  ),
)

function TableCell({ cell }: { readonly cell: Cell | undefined }) {
  if (!cell) return <span />
  return (
    <span className={styles.cell}>
      {cell.prefix !== undefined && <small className={styles.prefix}>({cell.prefix})</small>}
      <span data-framed={cell.isFramed || undefined}>
        <Runs line={[cell.run]} />
      </span>
    </span>
  )
}
