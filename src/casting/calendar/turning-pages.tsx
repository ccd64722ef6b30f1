/** Pages side by side, turned with a finger or the mouse. At most three of them exist. */
import {
  type PointerEvent,
  type ReactNode,
  startTransition,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { motionTime } from '../../ui'
import styles from './calendar.module.css'
import { PageMotion } from './page-motion'

/** A drag decides after this many pixels whether it turns the page. */
const DECISION = 8
/** A drag up or down counts as a swipe after this many. */
const SWIPE = 24
/** The pages beside the first one are drawn once that one is seen. */
const NEIGHBOUR_DELAY = 60

interface Drag {
  readonly pointer: number
  readonly x: number
  readonly y: number
  readonly time: number
  /** What the finger does here: turns the page, or folds the calendar; nothing yet while that is open. */
  act: 'turn' | 'fold' | 'folded' | undefined
}

export function TurningPages(props: {
  readonly page: number
  readonly first: number
  readonly last: number
  readonly onTurned: (page: number) => void
  /** The swipe that folds the calendar; the other way the page scrolls. */
  readonly foldsBy: 'up' | 'down'
  readonly onFold: () => void
  readonly children: (page: number) => ReactNode
}) {
  const { page, first, last } = props
  const strip = useRef<HTMLDivElement>(null)
  const [centre, setCentre] = useState(page)
  const [reach, setReach] = useState(0)
  const [motion] = useState(() => new PageMotion(page, () => startTransition(() => setCentre(motion.page))))
  /** The page that the calendar knows of; another one comes from outside. */
  const told = useRef(page)
  const drag = useRef<Drag | undefined>(undefined)

  useLayoutEffect(() => {
    Object.assign(motion, { first, last, strip: strip.current })
    return () => motion.close()
  }, [motion, first, last])
  useEffect(() => {
    const timer = setTimeout(() => setReach(1), NEIGHBOUR_DELAY)
    return () => clearTimeout(timer)
  }, [])
  useLayoutEffect(() => {
    if (page === told.current) return
    told.current = page
    motion.place(page)
    setCentre(page)
    strip.current!.animate([{ opacity: 0.2 }, { opacity: 1 }], {
      duration: motionTime(200),
      easing: 'ease-out',
    })
  }, [motion, page])

  const frame = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // Else the browser takes the end of a swipe for a fling, and the next tap for the finger that stops it.
    const keep = (event: TouchEvent) => drag.current?.act && event.cancelable && event.preventDefault()
    const element = frame.current!
    element.addEventListener('touchmove', keep, { passive: false })
    return () => element.removeEventListener('touchmove', keep)
  }, [])

  const move = (event: PointerEvent<HTMLElement>): void => {
    const current = drag.current
    if (current?.pointer !== event.pointerId) return
    const [right, down] = [event.clientX - current.x, event.clientY - current.y]
    if (!current.act && Math.max(Math.abs(right), Math.abs(down)) >= DECISION) {
      if (Math.abs(right) > Math.abs(down)) current.act = 'turn'
      else if (down < 0 === (props.foldsBy === 'up')) current.act = 'fold'
      else {
        drag.current = undefined
        return
      }
      event.currentTarget.setPointerCapture(event.pointerId)
      if (current.act === 'turn') {
        setCentre(motion.page)
        setReach(1)
        motion.hold(event.clientX, event.timeStamp, current)
      }
    }
    if (current.act === 'turn') motion.drag(event.clientX, event.timeStamp)
    else if (current.act === 'fold' && Math.abs(down) >= SWIPE) {
      current.act = 'folded'
      props.onFold()
    }
  }

  const end = (event: PointerEvent<HTMLElement>): void => {
    const ended = drag.current
    if (ended?.pointer !== event.pointerId) return
    drag.current = undefined
    if (ended.act !== 'turn') return
    const next = motion.release(event.clientX, event.timeStamp, event.type !== 'pointerup')
    // What the page draws anew must not hold back the glide.
    afterNextFrame(() => {
      if (next === told.current) return
      told.current = next
      props.onTurned(next)
    })
  }

  const pages: number[] = []
  for (let i = Math.max(first, centre - reach); i <= Math.min(last, centre + reach); i++) pages.push(i)
  return (
    <div
      ref={frame}
      className={styles.pages}
      onPointerDown={event => {
        if (drag.current || event.button !== 0) return
        const { pointerId: pointer, clientX: x, clientY: y, timeStamp: time } = event
        drag.current = { pointer, x, y, time, act: undefined }
      }}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
    >
      <div ref={strip} className={styles.strip}>
        {pages.map(each => (
          <div
            key={each}
            className={styles.sheet}
            style={{ left: motion.offset(each) }}
            inert={each !== page}
          >
            {props.children(each)}
          </div>
        ))}
      </div>
    </div>
  )
}

function afterNextFrame(act: () => void): void {
  requestAnimationFrame(() => setTimeout(act))
}
