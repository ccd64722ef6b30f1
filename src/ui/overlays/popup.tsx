/** A panel that unrolls under the view it belongs to. */
import { type ReactNode, useEffect, useState } from 'react'
import { navigator, type OverlayHandle } from '../pages/navigator'
import styles from './popup.module.css'
import { type Placement, placePopup } from './popup-placement'
import { useSettled } from './sheet'

const UNROLL = 200

export interface PopupOptions {
  /** Moves the panel down from the anchor's lower edge; a negative one moves it up. */
  readonly shift?: number
  /** "fill": as wide as the anchor. "end": as wide as its content, with its right edge at the anchor's. */
  readonly align?: 'fill' | 'end'
}

/** Opens the panel; a tap beside it, or the system's back, closes it. */
export function showPopup<T = unknown>(
  anchor: HTMLElement,
  panel: (close: (value?: T) => void) => ReactNode,
  options: PopupOptions = {},
): Promise<T | undefined> {
  const area = anchor.getBoundingClientRect()
  const root = getComputedStyle(document.documentElement)
  const placement = placePopup(area, options.shift ?? 0, {
    height: window.innerHeight,
    insetTop: Number.parseFloat(root.getPropertyValue('--inset-top')) || 0,
    insetBottom: Number.parseFloat(root.getPropertyValue('--inset-bottom')) || 0,
  })
  const across =
    options.align === 'end'
      ? { right: window.innerWidth - area.right }
      : { left: area.left, width: area.width }
  return navigator.showOverlay<T>(overlay => (
    <PopupPanel overlay={overlay} placement={placement} across={across}>
      {panel(overlay.close)}
    </PopupPanel>
  ))
}

function PopupPanel<T>(props: {
  readonly overlay: OverlayHandle<T>
  readonly placement: Placement
  readonly across: { readonly right: number } | { readonly left: number; readonly width: number }
  readonly children: ReactNode
}) {
  const { overlay, placement } = props
  const [open, setOpen] = useState(false)
  const isSettled = useSettled()
  useEffect(() => {
    const frame = requestAnimationFrame(() => setOpen(true))
    return () => cancelAnimationFrame(frame)
  }, [])
  const { visible, gone } = overlay
  useEffect(() => {
    if (visible) return
    const timer = setTimeout(gone, UNROLL)
    return () => clearTimeout(timer)
  }, [visible, gone])
  const edge = placement.upwards ? { bottom: window.innerHeight - placement.edge } : { top: placement.edge }
  return (
    <div className={styles.barrier} onClick={() => isSettled && overlay.close()}>
      <div
        className={styles.panel}
        data-upwards={placement.upwards || undefined}
        data-open={(open && visible) || undefined}
        style={{ ...props.across, ...edge, maxHeight: placement.maxHeight }}
        onClick={event => event.stopPropagation()}
      >
        <div className={styles.content}>{props.children}</div>
      </div>
    </div>
  )
}
