/** Draws a round plate. */
import { memo, useMemo } from 'react'
import { useTheme } from '../../ui'
import type { LiurenChart } from './chart'
import { circularPlate, type PlateSign } from './circle'
import styles from './circle-view.module.css'
import { PassageLine } from './passage-line'

export const CircularPlateView = memo(
  (props: { readonly chart: LiurenChart; readonly kind: 1 | 2; readonly showsPassages: boolean }) => {
    const { chart, kind } = props
    const { fontSizeOffset } = useTheme()
    const { extent, circles, signs, lines } = useMemo(
      () => circularPlate(chart, kind, fontSizeOffset),
      [chart, kind, fontSizeOffset],
    )
    return (
      <svg
        className={styles.plate}
        viewBox={`${-extent} ${-extent} ${2 * extent} ${2 * extent}`}
        role="img"
        aria-label="圆盘"
      >
        {circles.map(radius => (
          <circle key={radius} r={radius} className={styles.ring} />
        ))}
        {props.showsPassages &&
          lines.map(({ from, to, weight }, index) => (
            <PassageLine key={index} from={[from.x, from.y]} to={[to.x, to.y]} weight={weight} />
          ))}
        {signs.map((sign, index) => (
          <Sign key={index} sign={sign} size={sign.size + fontSizeOffset} />
        ))}
      </svg>
    )
  },
)

function Sign({ sign, size }: { readonly sign: PlateSign; readonly size: number }) {
  const { x, y, text, color, isBold, isFramed } = sign
  return (
    <g className={styles.sign} data-color={color}>
      {isFramed && (
        <rect
          x={x - size / 2}
          y={y - size * 0.55}
          width={size}
          height={size * 1.1}
          className={styles.frame}
        />
      )}
      {/* Raised by hand: browsers disagree about the middle of a Chinese letter. */}
      <text x={x} y={y + size * 0.36} fontSize={size} fontWeight={isBold ? 'bold' : undefined}>
        {text}
      </text>
    </g>
  )
}
