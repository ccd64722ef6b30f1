/** Tells a long press from a tap; a finger that moves scrolls and does neither. */
import { useEffect, useRef } from 'react'

const LONG_PRESS = 500
/** Longer than a busy phone takes from the lifted finger to its click. */
const LIFT = 300

/**
 * For a press that has done its work while the finger is still down. Where that is lifted, browsers report a click: it
 * would close the menu that has opened, or choose what lies there.
 */
export function ignoreLift(): void {
  const ignore = (event: Event) => event.stopPropagation()
  const end = () => {
    window.removeEventListener('click', ignore, true)
    window.removeEventListener('pointerdown', end, true)
  }
  window.addEventListener('click', ignore, true)
  window.addEventListener('pointerdown', end, true)
  window.addEventListener('pointerup', () => setTimeout(end, LIFT), { capture: true, once: true })
}

/** Gives the handlers of a button, which are told what a tap does. */
export function useLongPress(onLongPress: () => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const stop = () => clearTimeout(timer.current)
  useEffect(() => () => clearTimeout(timer.current), [])
  return (onTap: () => void) => ({
    onPointerDown() {
      stop()
      timer.current = setTimeout(() => {
        ignoreLift()
        onLongPress()
      }, LONG_PRESS)
    },
    onPointerUp: stop,
    onPointerLeave: stop,
    onPointerCancel: stop,
    // Browsers have a menu of their own for pictures, which would come in its place.
    onContextMenu: (event: React.MouseEvent) => event.preventDefault(),
    onClick: onTap,
  })
}
