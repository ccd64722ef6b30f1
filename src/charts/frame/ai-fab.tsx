/** The "Ai" button, which lies over the chart and can be moved out of the way. */
import { type PointerEvent, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { preferences } from '../../local'
import { ChartDialogs, useStore, useTheme } from '../../ui'
import styles from './ai-fab.module.css'
import type { BaseNoteWidgetState } from './base-note-widget-state'
import type { SwitchKey } from './definition'

/** How far the button's corner stays from the right and the lower edge. */
const MARGIN = 60
/** A finger that moves less than this many pixels taps. */
const TAP = 6

/** For these the button makes way: the gear at the end of the tab bar, and what a page has to be chosen under it. */
const KEPT_FREE = '[role=tablist] + button, [role=tabpanel] [data-keeps-free]'
/** Between the button and those. */
const GAP = 4

export function AIFab<C, S extends SwitchKey, X extends object>(props: {
  readonly view: BaseNoteWidgetState<C, S, X>
  /** Where a tab bar stands at the top, the button begins at its free end and covers nothing. */
  readonly isInTabBar: boolean
}) {
  const button = useRef<HTMLButtonElement>(null)
  const from = useRef<{ readonly x: number; readonly y: number }>(undefined)
  const [place, setPlace] = useState<{ readonly left: number; readonly top: number }>()
  const isOpen = preferences().getBool('aiButtonOpen') ?? true

  useEffect(() => {
    // Moved from the left edge, it is not the page that is swiped away.
    const keep = (event: TouchEvent) => event.stopPropagation()
    const element = button.current
    element?.addEventListener('touchstart', keep, { passive: true })
    return () => element?.removeEventListener('touchstart', keep)
  }, [])
  // Whatever changes on the board, and larger letters, may move the tab bar under it.
  useStore(props.view)
  useTheme()
  useWayForOthers(button)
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
    const page = element.offsetParent!
    const [dropped, around] = [element.getBoundingClientRect(), page.getBoundingClientRect()]
    element.style.translate = ''
    if (event.type === 'pointerup' && Math.hypot(event.clientX - start.x, event.clientY - start.y) < TAP) {
      explain()
      return
    }
    setPlace({
      left: Math.min(Math.max(0, dropped.left - around.left), page.clientWidth - MARGIN),
      top: Math.min(Math.max(0, dropped.top - around.top), page.clientHeight - MARGIN),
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

/** Moves the button up or down while others, which lie under each other, would lie under it. */
function useWayForOthers(button: RefObject<HTMLButtonElement | null>): void {
  useLayoutEffect(() => {
    const element = button.current
    const page = element?.offsetParent
    if (!page) return
    const makeWay = () => {
      element.style.transform = ''
      const own = element.getBoundingClientRect()
      const others = [...page.querySelectorAll(KEPT_FREE)]
        .map(other => other.getBoundingClientRect())
        .filter(({ left, right }) => left < own.right && right > own.left)
      if (others.length === 0) return
      const top = Math.min(...others.map(other => other.top))
      const bottom = Math.max(...others.map(other => other.bottom))
      const [up, down] = [top - GAP - own.bottom, bottom + GAP - own.top]
      if (up < 0 && down > 0) element.style.transform = `translateY(${top > own.top ? up : down}px)`
    }
    makeWay()
    page.addEventListener('scroll', makeWay, { capture: true, passive: true })
    // Another tab shows another page.
    const tabs = new MutationObserver(makeWay)
    tabs.observe(page, { subtree: true, attributeFilter: ['aria-selected'] })
    // The board over them may get its last lines late.
    const heights = new ResizeObserver(makeWay)
    for (const part of page.querySelector('[role=tabpanel]')?.parentElement?.children ?? [])
      heights.observe(part)
    return () => {
      page.removeEventListener('scroll', makeWay, { capture: true })
      tabs.disconnect()
      heights.disconnect()
    }
  })
}

function explain(): void {
  void ChartDialogs.confirm('基础版不支持Ai功能，请到官网下载Ai版', {
    confirmColor: 'var(--accent)',
    cancelText: '',
  })
}
