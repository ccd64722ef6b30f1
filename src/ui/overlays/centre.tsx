/** The base of all dialogs in the middle of the screen. */
import { CenterPopup } from 'antd-mobile'
import type { ReactNode } from 'react'
import { afterMotion } from '../look/motion'
import { navigator, type OverlayHandle } from '../pages/navigator'
import styles from './centre.module.css'
import { useRising, useSettled } from './sheet'

/** Lays a view over the middle of the screen, without any buttons of its own. The system's back closes it always. */
export function showCentre<T = unknown>(
  content: (close: (value?: T) => void) => ReactNode,
  barrierDismissible = true,
  /** In place of the usual one, as a CSS length. */
  width?: string,
  /** While it gives true, only the view itself closes the dialog. */
  isHeld = () => false,
): Promise<T | undefined> {
  return navigator.showOverlay<T>(
    overlay => (
      <Centre overlay={overlay} barrierDismissible={barrierDismissible} width={width} isHeld={isHeld}>
        {content(overlay.close)}
      </Centre>
    ),
    {
      get dismissible() {
        return !isHeld()
      },
    },
  )
}

function Centre<T>(props: {
  readonly overlay: OverlayHandle<T>
  readonly barrierDismissible: boolean
  readonly width?: string
  readonly isHeld: () => boolean
  readonly children: ReactNode
}) {
  const { overlay } = props
  return (
    <CenterPopup
      visible={useRising(overlay)}
      getContainer={null}
      className={styles.frame}
      bodyClassName={styles.centre}
      bodyStyle={{ width: props.width }}
      closeOnMaskClick={useSettled() && props.barrierDismissible}
      onClose={() => props.isHeld() || overlay.close()}
      afterClose={() => overlay.visible || afterMotion(overlay.gone)}
    >
      {props.children}
    </CenterPopup>
  )
}
