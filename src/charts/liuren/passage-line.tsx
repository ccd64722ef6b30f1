/** Draws a passage, as thin on a large board as on a small one. */
import styles from './passage-line.module.css'
import type { Passage } from './passages'

/** Red when both ends stand in the lessons or transmissions, blue with one of them, dashed with none. */
export const PassageLine = (props: {
  readonly from: readonly [number, number]
  readonly to: readonly [number, number]
  readonly weight: Passage['weight']
}) => (
  <line
    className={styles.passage}
    data-weight={props.weight}
    x1={props.from[0]}
    y1={props.from[1]}
    x2={props.to[0]}
    y2={props.to[1]}
    vectorEffect="non-scaling-stroke"
  />
)
