/** A picture that begins to move, for those who have never made a film from one. */
import styles from './video-tutorial.module.css'

/**
 * Draws a small landscape as an inline SVG, with sun, clouds and water in classes of their own so
 * that the style sheet can treat them separately. The water begins 40 units left of the frame,
 * which leaves room for a sideways shift.
 */
export function VideoTutorial() {
  return (
    <svg className={styles.film} viewBox="0 0 160 90" role="img" aria-label="图片变成视频">
      <rect width="160" height="90" rx="8" fill="#8fc7e8" />
      <circle className={styles.sun} cx="36" cy="30" r="10" fill="#ffd76a" />
      <g className={styles.clouds} fill="#ffffff">
        <ellipse cx="92" cy="24" rx="16" ry="6" />
        <ellipse cx="104" cy="19" rx="10" ry="6" />
      </g>
      <path d="M0 90V62l34-24 28 20 30-28 34 30 34-18v48z" fill="#5d8f6a" />
      <path
        className={styles.waves}
        d="M-40 78q10-7 20 0t20 0 20 0 20 0 20 0 20 0 20 0 20 0 20 0 20 0v20H-40z"
        fill="#3f7fb5"
      />
      <path d="m72 34 20 12-20 12z" fill="#ffffff" opacity="0.85" />
    </svg>
  )
}
