/** The small dark panel of actions that opens where a finger rests. */
import { type PointerEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { feel } from '../overlays/toast'
import { navigator, type OverlayHandle } from '../pages/navigator'
import styles from './button-panel.module.css'
import { AttachedButtonPanel } from './buttons'
import { ignoreLift } from './long-press'

export interface PanelButton {
  readonly title: string
  readonly icon: ReactNode
  readonly onTap: () => void
}

export interface Point {
  readonly x: number
  readonly y: number
}

const LIFETIME = 8000
const FADE = 200

/** Opens above the point, or below it when there is no room. Every action closes it, and so does a tap beside it. */
export function openButtonPanel(point: Point, buttons: readonly PanelButton[]): void {
  feel()
  ignoreLift()
  void navigator.showOverlay<void>(overlay => <Panel overlay={overlay} point={point} buttons={buttons} />)
}

const EDGE = 8
/** Between the point and the panel, so that the finger does not cover it. */
const DISTANCE = 16

function Panel(props: {
  readonly overlay: OverlayHandle<void>
  readonly point: Point
  readonly buttons: readonly PanelButton[]
}) {
  const { point } = props
  const { visible, close, gone } = props.overlay
  const panel = useRef<HTMLDivElement>(null)
  const [place, setPlace] = useState<{ readonly left: number; readonly top: number }>()
  useLayoutEffect(() => {
    const { offsetWidth: width, offsetHeight: height } = panel.current!
    const left = Math.min(Math.max(EDGE, point.x - width / 2), window.innerWidth - width - EDGE)
    const above = point.y - height - DISTANCE
    setPlace({ left, top: above < EDGE ? point.y + DISTANCE : above })
  }, [point])
  useEffect(() => {
    const timer = setTimeout(() => close(), LIFETIME)
    return () => clearTimeout(timer)
  }, [close])
  useEffect(() => {
    if (visible) return
    const timer = setTimeout(gone, FADE)
    return () => clearTimeout(timer)
  }, [visible, gone])
  return (
    <div className={styles.ground} data-open={(place && visible) || undefined} onPointerDown={() => close()}>
      <div
        ref={panel}
        className={styles.panel}
        style={place}
        onPointerDown={event => event.stopPropagation()}
      >
        <AttachedButtonPanel
          buttons={props.buttons.map(({ title, icon, onTap }) => (
            <button
              key={title}
              type="button"
              className={styles.button}
              onClick={() => {
                close()
                onTap()
              }}
            >
              {icon}
              {title}
            </button>
          ))}
        />
      </div>
    </div>
  )
}

const HOLD = 500
/** A finger that moves farther scrolls. */
const STILL = 10
const DOUBLE_TAP = 300

/** The handlers of a view that answers a finger resting on it, a double tap and the right mouse button. */
export function useHold(onHold: (point: Point) => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const start = useRef<Point>(undefined)
  const lastTap = useRef(0)
  const latest = useRef(onHold)
  latest.current = onHold
  useEffect(() => () => clearTimeout(timer.current), [])
  const stop = () => {
    clearTimeout(timer.current)
    start.current = undefined
  }
  const hold = (point: Point) => {
    stop()
    lastTap.current = 0
    latest.current(point)
  }
  return {
    onPointerDown(event: PointerEvent) {
      stop()
      if (event.button !== 0) return
      const point = { x: event.clientX, y: event.clientY }
      if (event.timeStamp - lastTap.current < DOUBLE_TAP) return hold(point)
      lastTap.current = event.timeStamp
      start.current = point
      timer.current = setTimeout(() => hold(point), HOLD)
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      const from = start.current
      if (from && Math.hypot(clientX - from.x, clientY - from.y) > STILL) stop()
    },
    onPointerUp: stop,
    onPointerLeave: stop,
    onPointerCancel: stop,
    onContextMenu(event: React.MouseEvent) {
      event.preventDefault()
      // Browsers report a long press in this way, too.
      const isMouse =
        event.button === 2 && (event.nativeEvent as globalThis.PointerEvent).pointerType !== 'touch'
      if (isMouse) hold({ x: event.clientX, y: event.clientY })
    },
  }
}
