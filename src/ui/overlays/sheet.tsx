/** The sheet that rises from the bottom: the base of all sheets of the application. */
import { Popup } from 'antd-mobile'
import { type ReactNode, useEffect, useState } from 'react'
import { GlobalEvent } from '../../base'
import { afterMotion } from '../look/motion'
import { navigator, type OverlayHandle } from '../pages/navigator'
import styles from './sheet.module.css'

export interface SheetOptions {
  readonly title?: ReactNode
  /** The share of the screen that the sheet takes; "content": as high as its content. */
  readonly heightFactor?: number | 'content'
  /** True: the home page's tab bar is not told to hide. */
  readonly disableEvent?: boolean
  /** False: only the sheet's own buttons close it. */
  readonly dismissible?: boolean
  /** What the sheet's content lies on, as a CSS colour. */
  readonly background?: string
  /** Closes the sheet when there is nothing left to decide. */
  readonly signal?: AbortSignal
}

/** Opens a sheet over the present page; completes with the value that it is closed with. */
export async function openModalBottomSheet<T = unknown>(
  content: (close: (value?: T) => void) => ReactNode,
  options: SheetOptions = {},
): Promise<T | undefined> {
  if (!options.disableEvent) GlobalEvent.emit('hideBottomNavigatorBar')
  try {
    return await navigator.showOverlay<T>(
      overlay => (
        <Sheet overlay={overlay} options={options}>
          {content(overlay.close)}
        </Sheet>
      ),
      { dismissible: options.dismissible },
    )
  } finally {
    if (!options.disableEvent) GlobalEvent.emit('showBottomNavigatorBar')
  }
}

function Sheet<T>(props: {
  readonly overlay: OverlayHandle<T>
  readonly options: SheetOptions
  readonly children: ReactNode
}) {
  const { overlay, options } = props
  const { heightFactor = 0.5, dismissible = true } = options
  const visible = useRising(overlay)
  const isSettled = useSettled()
  useEffect(() => {
    const { signal } = options
    const close = () => overlay.close()
    if (signal?.aborted) close()
    signal?.addEventListener('abort', close)
    return () => signal?.removeEventListener('abort', close)
  }, [overlay, options])
  return (
    <Popup
      visible={visible}
      getContainer={null}
      bodyClassName={styles.sheet}
      bodyStyle={{
        background: options.background,
        height: heightFactor === 'content' ? undefined : `${heightFactor * 100}%`,
      }}
      closeOnMaskClick={isSettled && dismissible}
      closeOnSwipe={dismissible}
      onClose={() => overlay.close()}
      afterClose={() => overlay.visible || afterMotion(overlay.gone)}
    >
      <div className={styles.handle} />
      {options.title !== undefined && <div className={styles.title}>{options.title}</div>}
      <div className={styles.content} data-settled={isSettled || undefined}>
        {props.children}
      </div>
    </Popup>
  )
}

/** Longer than any sheet or dialog takes to move out. */
const WAY_OUT = 1000

/**
 * Whether a sheet or dialog is to be seen. What is visible from the first frame on does not move in: it becomes
 * visible right after. What is closed before it has moved in does not move out either, and is cleared away all the same.
 */
export function useRising<T>({ visible, gone }: OverlayHandle<T>): boolean {
  const [mounted, setMounted] = useState(false)
  useEffect(() => setMounted(true), [])
  useEffect(() => {
    if (visible) return
    const timer = setTimeout(gone, WAY_OUT)
    return () => clearTimeout(timer)
  }, [visible, gone])
  return mounted && visible
}

const SETTLING = 300

/** False at first: the second tap of a hurried finger lands on what the first one opened, or on the ground behind it. */
export function useSettled(): boolean {
  const [settled, setSettled] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(true), SETTLING)
    return () => clearTimeout(timer)
  }, [])
  return settled
}
