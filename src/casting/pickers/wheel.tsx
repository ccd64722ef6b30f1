/** One wheel of a picker: turned with a finger, the mouse, the mouse wheel or the keyboard. */
import {
  type CSSProperties,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import styles from './wheel.module.css'
import { WheelMotion } from './wheel-motion'

/** The height of a row in pixels. */
const ROW = 44

/** Holds the wheels of a picker side by side, on a ground of that colour. */
export function Wheels(props: { readonly ground: string; readonly children: ReactNode }) {
  return (
    <div className={styles.wheels} style={{ '--row': `${ROW}px`, '--ground': props.ground } as CSSProperties}>
      {props.children}
    </div>
  )
}

export interface WheelProps {
  /** What the wheel chooses, for those who hear the page. */
  readonly label: string
  readonly rows: readonly string[]
  readonly index: number
  /** The wheel has come to rest on another row. */
  readonly onChange: (index: number) => void
  /** The wheels of the picker, from left to right; the wheel enters itself. */
  readonly wheels: Set<WheelMotion>
  /** The row that stands out by its colour. */
  readonly marked?: number
  /** The share of the width. */
  readonly share?: number
}

/** Only the rows around the middle are drawn, in blocks, so that a wheel of five thousand years opens at once. */
const BLOCK = 8
const AROUND = 8
/** A touch that moves less than this many pixels is a tap. */
const TAP = 6
/** The speed of a fling is that of the last milliseconds. */
const SPEED_SPAN = 80
const WHEEL_PIXELS = 100
const WHEEL_PAUSE = 120

const STEPS: Readonly<Record<string, number>> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -10,
  PageDown: 10,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
}

export function Wheel(props: WheelProps) {
  const { rows, index } = props
  const latest = useRef(props)
  latest.current = props
  const element = useRef<HTMLDivElement>(null)
  const strips = useRef<(HTMLDivElement | null)[]>([])
  const [block, setBlock] = useState(Math.floor(index / BLOCK))
  const [motion] = useState(
    () =>
      new WheelMotion({
        draw(position) {
          const transform = `translate3d(0, ${-position * ROW}px, 0)`
          for (const strip of strips.current) if (strip) strip.style.transform = transform
          setBlock(Math.floor(position / BLOCK))
        },
        landed(row) {
          if (row !== latest.current.index) latest.current.onChange(row)
        },
      }),
  )

  // Without keys: what the picker made of the last turn may be the row that it had before.
  useLayoutEffect(() => {
    motion.rows = rows.length
    if (!motion.isTurning) motion.place(index)
  })
  const { wheels } = props
  useEffect(() => {
    wheels.add(motion)
    return () => {
      wheels.delete(motion)
      motion.close()
    }
  }, [wheels, motion])
  useMouseWheel(element, motion)
  const drag = useDrag(motion)

  const first = Math.max(0, block * BLOCK - AROUND)
  const drawn = rows.slice(first, (block + 1) * BLOCK + AROUND)
  const strip = (place: number) => (
    <div
      className={styles.strip}
      ref={node => {
        strips.current[place] = node
      }}
    >
      {drawn.map((text, i) => (
        <div
          key={first + i}
          className={styles.row}
          style={{ top: (first + i) * ROW }}
          data-marked={first + i === props.marked || undefined}
        >
          {text}
        </div>
      ))}
    </div>
  )

  return (
    <div
      ref={element}
      className={styles.wheel}
      style={{ flexGrow: props.share }}
      role="spinbutton"
      tabIndex={0}
      aria-label={props.label}
      aria-valuemin={0}
      aria-valuemax={Math.max(0, rows.length - 1)}
      aria-valuenow={index}
      aria-valuetext={rows[index] ?? ''}
      onKeyDown={event => {
        const step = STEPS[event.key]
        if (step === undefined) return
        event.preventDefault()
        motion.step(step)
      }}
      {...drag}
    >
      {strip(0)}
      <div className={styles.lens}>{strip(1)}</div>
    </div>
  )
}

interface Drag {
  readonly pointer: number
  readonly startY: number
  readonly startPosition: number
  readonly wasTurning: boolean
  isTap: boolean
  /** Where the finger was in the last moments. */
  trace: { readonly time: number; readonly y: number }[]
}

function useDrag(motion: WheelMotion) {
  const drag = useRef<Drag | undefined>(undefined)

  const end = (event: PointerEvent<HTMLElement>): void => {
    const ended = drag.current
    if (ended?.pointer !== event.pointerId) return
    drag.current = undefined
    if (ended.isTap) {
      motion.release(0)
      if (ended.wasTurning || event.type !== 'pointerup') return
      const { top, height } = event.currentTarget.getBoundingClientRect()
      motion.step(Math.round((event.clientY - top - height / 2) / ROW))
      return
    }
    const trace = ended.trace.filter(({ time }) => event.timeStamp - time <= SPEED_SPAN)
    const from = trace[0]
    const span = from ? event.timeStamp - from.time : 0
    const speed = from && span > 0 ? (from.y - event.clientY) / span / ROW : 0
    motion.release(event.type === 'pointerup' ? speed : 0)
  }

  return {
    onPointerDown(event: PointerEvent<HTMLElement>): void {
      // The sheet would take a downward fling for the wish to close it.
      event.stopPropagation()
      if (drag.current || event.button !== 0) return
      event.currentTarget.setPointerCapture(event.pointerId)
      const wasTurning = motion.isTurning
      motion.hold()
      drag.current = {
        pointer: event.pointerId,
        startY: event.clientY,
        startPosition: motion.position,
        wasTurning,
        isTap: true,
        trace: [{ time: event.timeStamp, y: event.clientY }],
      }
    },
    onPointerMove(event: PointerEvent<HTMLElement>): void {
      const current = drag.current
      if (current?.pointer !== event.pointerId) return
      const way = current.startY - event.clientY
      if (Math.abs(way) >= TAP) current.isTap = false
      if (current.isTap) return
      current.trace = current.trace.filter(({ time }) => event.timeStamp - time <= SPEED_SPAN)
      current.trace.push({ time: event.timeStamp, y: event.clientY })
      motion.drag(current.startPosition + way / ROW)
    },
    onPointerUp: end,
    onPointerCancel: end,
  }
}

/** One notch of a mouse turns by one row; a touch pad turns smoothly. */
function useMouseWheel(element: { readonly current: HTMLElement | null }, motion: WheelMotion): void {
  useEffect(() => {
    let pause: ReturnType<typeof setTimeout> | undefined
    let from = 0
    const turn = (event: WheelEvent): void => {
      event.preventDefault()
      if (pause === undefined || !motion.isTurning) {
        motion.hold()
        from = motion.position
      }
      clearTimeout(pause)
      const way =
        event.deltaMode === WheelEvent.DOM_DELTA_PIXEL ? event.deltaY / WHEEL_PIXELS : event.deltaY / 3
      motion.drag(Math.max(0, Math.min(motion.rows - 1, motion.position + way)))
      pause = setTimeout(() => {
        pause = undefined
        if (!motion.isTurning) return
        // Less than half a row is a notch all the same.
        const turned = motion.position - from
        if (Math.abs(turned) > 0.1 && Math.abs(turned) < 0.5) motion.drag(from + Math.sign(turned))
        motion.release(0)
      }, WHEEL_PAUSE)
    }
    const target = element.current!
    // React listens passively, which would let the page scroll too.
    target.addEventListener('wheel', turn, { passive: false })
    return () => {
      clearTimeout(pause)
      target.removeEventListener('wheel', turn)
    }
  }, [element, motion])
}
