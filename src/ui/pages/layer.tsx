/** The layers of a page: its content, and the sheets, dialogs and menus that lie on it. One at a time is in reach. */
import { type MouseEvent, type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import styles from './page-stack.module.css'

interface LayerProps {
  /** Nothing that is open covers it, and it is not closing itself. */
  readonly isReachable: boolean
  /** Nothing covers it any more, not even what is still moving out. */
  readonly isFree: boolean
  readonly children: ReactNode
}

/**
 * What is out of reach takes neither touch nor key nor focus, and no screen reader finds it. When the layer is free
 * again, the focus returns to where it was.
 */
export function Layer(props: LayerProps & { readonly isOverlay?: boolean }) {
  const { isReachable, isFree, isOverlay } = props
  const layer = useRef<HTMLDivElement>(null)
  const focused = useRef<HTMLElement>(undefined)
  useLostFocus(layer, !isReachable)

  useEffect(() => {
    const { activeElement, body } = document
    if (!isReachable || !isFree || (activeElement && activeElement !== body)) return
    const target = focused.current?.isConnected ? focused.current : isOverlay && layer.current
    if (target) target.focus({ preventScroll: true })
  }, [isReachable, isFree, isOverlay])

  return (
    <div
      ref={layer}
      className={styles.layer}
      inert={!isReachable}
      aria-hidden={!isReachable || undefined}
      {...(isOverlay && { role: 'dialog', 'aria-modal': true, tabIndex: -1 })}
      onFocus={({ target }) => {
        focused.current = target
      }}
      onBlur={({ currentTarget }) => {
        if (!currentTarget.inert) focused.current = undefined
      }}
    >
      {props.children}
    </div>
  )
}

/** Browsers take the focus out of what has become inert only with the next frame; a second Enter can be quicker. */
export function useLostFocus(element: RefObject<HTMLElement | null>, isOut: boolean): void {
  useLayoutEffect(() => {
    const { activeElement } = document
    if (isOut && activeElement instanceof HTMLElement && element.current?.contains(activeElement)) {
      activeElement.blur()
    }
  }, [element, isOut])
}

/** The layer of a sheet, dialog or menu: the focus moves into it when it opens. */
export function OverlayLayer({ isOpen, ...layer }: LayerProps & { readonly isOpen: boolean }) {
  const tap = useRef<{ readonly left: number; readonly top: number }>(undefined)
  const onClickCapture = ({ detail, clientX, clientY }: MouseEvent) => {
    // A press of a key has no place.
    tap.current = detail > 0 ? { left: clientX, top: clientY } : undefined
  }
  return (
    <div onClickCapture={onClickCapture}>
      <Layer isOverlay {...layer} />
      {!isOpen && tap.current && <div className={styles.spot} style={tap.current} />}
    </div>
  )
}
