/** Two pictures one over the other, and a line between them that a finger moves. */
import { useState } from 'react'
import { BrokenPicture, CachedNetworkImageEnhanced } from './picture'
import styles from './pictures.module.css'

/**
 * The after picture has no set height and keeps its own proportions; the before picture fills its
 * layer and is cropped where its proportions differ.
 */
export function BeforeAndAfter(props: {
  readonly before: string
  readonly after: string
  readonly borderRadius: number | string
}) {
  // Percent of the width, from the left, that shows the before picture. At 30 the clip cuts 70%
  // off its right side and the line stands at 30%; at 0 only the after picture is seen.
  const [share, setShare] = useState(50)
  return (
    <div className={styles.comparison} style={{ borderRadius: props.borderRadius }}>
      <CachedNetworkImageEnhanced url={props.after} width="100%" broken={<BrokenPicture />} />
      <div className={styles.before} style={{ clipPath: `inset(0 ${100 - share}% 0 0)` }}>
        <CachedNetworkImageEnhanced
          url={props.before}
          width="100%"
          height="100%"
          broken={<BrokenPicture />}
        />
      </div>
      <div className={styles.divider} style={{ left: `${share}%` }} />
      <input
        type="range"
        aria-label="对比"
        value={share}
        onChange={event => setShare(Number(event.target.value))}
      />
    </div>
  )
}
