/** Tells a long press from a tap; a finger that moves scrolls and does neither. */
import { useEffect, useRef } from 'react'

const LONG_PRESS = 500

/** Gives the handlers of a button, which are told what a tap does. */
export function useLongPress(onLongPress: () => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const wasLong = useRef(false)
  const stop = () => clearTimeout(timer.current)
  useEffect(() => () => clearTimeout(timer.current), [])
  return (onTap: () => void) => ({
    onPointerDown() {
      stop()
      wasLong.current = false
      timer.current = setTimeout(() => {
        wasLong.current = true
        onLongPress()
      }, LONG_PRESS)
    },
    onPointerUp: stop,
    onPointerLeave: stop,
    onPointerCancel: stop,
    // Browsers have a menu of their own for pictures, which would come in its place.
    onContextMenu: (event: React.MouseEvent) => event.preventDefault(),
    onClick: () => wasLong.current || onTap(),
  })
}
