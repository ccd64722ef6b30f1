/** The "Ai" button, which lies over the chart and can be moved out of the way. */
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { device } from '../../platform'
import { ACCENT_COLOR, DialogTool } from '../../ui'
import styles from './ai-fab.module.css'

/** How far the button's corner stays from the right and the lower edge. */
const MARGIN = 60
/** A finger that moves less than this many pixels taps. */
const TAP = 6

export function AIFab(props: {
  /** Where a tab bar stands at the top, the button begins at its free end and covers nothing. */
  readonly isInTabBar: boolean
}) {
  const button = useRef<HTMLButtonElement>(null)
  const from = useRef<{ readonly x: number; readonly y: number }>(undefined)
  const [place, setPlace] = useState<{ readonly left: number; readonly top: number }>()
  const isOpen = device().preferences.getBool('aiButtonOpen') ?? true

  useEffect(() => {
    // Moved from the left edge, it is not the page that is swiped away.
    const keep = (event: TouchEvent) => event.stopPropagation()
    const element = button.current
    element?.addEventListener('touchstart', keep, { passive: true })
    return () => element?.removeEventListener('touchstart', keep)
  }, [])
  if (!isOpen) return null

  const onPointerDown = (event: PointerEvent) => {
    button.current!.setPointerCapture(event.pointerId)
    from.current = { x: event.clientX, y: event.clientY }
  }
  const onPointerMove = (event: PointerEvent) => {
    if (!from.current) return
    const { x, y } = from.current
    button.current!.style.translate = `${event.clientX - x}px ${event.clientY - y}px`
  }
  const onPointerUp = (event: PointerEvent) => {
    const start = from.current
    if (!start) return
    from.current = undefined
    const element = button.current!
    const moved = { x: event.clientX - start.x, y: event.clientY - start.y }
    element.style.translate = ''
    if (event.type === 'pointerup' && Math.hypot(moved.x, moved.y) < TAP) {
      explain()
      return
    }
    const { clientWidth, clientHeight } = element.offsetParent!
    setPlace({
      left: Math.min(Math.max(0, element.offsetLeft + moved.x), clientWidth - MARGIN),
      top: Math.min(Math.max(0, element.offsetTop + moved.y), clientHeight - MARGIN),
    })
  }
  return (
    <button
      ref={button}
      type="button"
      className={styles.fab}
      data-in-tab-bar={props.isInTabBar || undefined}
      style={place}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerUp}
      onPointerCancel={onPointerUp}
      // A keyboard's Enter comes as a click without a pointer.
      onClick={event => event.detail === 0 && explain()}
    >
      Ai
    </button>
  )
}

function explain(): void {
  DialogTool.showConfrimDialog('基础版不支持Ai功能，请到官网下载Ai版', close => close(), {
    confirmColor: ACCENT_COLOR,
    cancelText: '',
  })
}
