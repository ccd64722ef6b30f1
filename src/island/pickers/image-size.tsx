/** A small rectangle in the proportions of a ratio such as "16:9", which stands in it. */
import styles from './pickers.module.css'

const LONGER_SIDE = 40

/** A ratio that cannot be read is a square. */
export function sizeOf(ratio: string): { readonly width: number; readonly height: number } {
  const [width = 0, height = 0] = /^\d+:\d+$/.test(ratio) ? ratio.split(':').map(Number) : []
  if (width === 0 || height === 0) return { width: LONGER_SIDE, height: LONGER_SIDE }
  const scale = LONGER_SIDE / Math.max(width, height)
  return { width: width * scale, height: height * scale }
}

export function ImageSize({ ratio }: { readonly ratio: string }) {
  const size = sizeOf(ratio)
  return (
    <span className={styles.ratio} data-narrow={size.width < 25 || undefined} style={size}>
      {ratio}
    </span>
  )
}
