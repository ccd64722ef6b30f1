/** The ground of the AI half's pages: the user's own picture, blurred, and the content in the middle of it. */
import { type ReactNode, useEffect, useState } from 'react'
import { logger, resolveImageProvider } from '../../base'
import type { SettingRepository } from '../../local'
import styles from './background-container.module.css'

const DEFAULT_BLUR = 15

export function BackgroundContainer(props: {
  readonly setting: SettingRepository
  readonly enabled: boolean
  /** 0: as wide as the screen. */
  readonly maxWidth?: number
  readonly children: ReactNode
}) {
  const { setting, enabled, maxWidth = 0 } = props
  const [reference, blur] = useSettings(setting)
  const picture = usePicture(enabled ? reference : '')
  return (
    <div className={styles.frame} data-picture={picture !== undefined || undefined}>
      {/* Without a picture, the ground of all pages is seen, from which the cards stand out. */}
      {picture && (
        <div className={styles.ground}>
          <div
            className={styles.picture}
            style={{ backgroundImage: `url("${picture}")`, filter: `blur(${blur}px)`, inset: -2 * blur }}
          />
        </div>
      )}
      <div className={styles.content} style={{ maxWidth: maxWidth > 0 ? maxWidth : undefined }}>
        {props.children}
      </div>
    </div>
  )
}

function useSettings(setting: SettingRepository): readonly [reference: string, blur: number] {
  const [, redraw] = useState(0)
  useEffect(
    () =>
      setting.listen(key => {
        if (key === 'background-image' || key === 'background-image-blur') redraw(count => count + 1)
      }),
    [setting],
  )
  const blur = Number.parseFloat(setting.stringDefault('background-image-blur', ''))
  return [setting.stringDefault('background-image', ''), Number.isFinite(blur) ? blur : DEFAULT_BLUR]
}

function usePicture(reference: string): string | undefined {
  const [picture, setPicture] = useState<string>()
  useEffect(() => {
    let gone = false
    setPicture(undefined)
    if (reference === '') return
    resolveImageProvider(reference).then(
      address => !gone && setPicture(address),
      error => logger.warn('The background picture could not be read', error),
    )
    return () => {
      gone = true
    }
  }, [reference])
  return picture
}
