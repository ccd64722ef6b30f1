/** The tutorial of a way of drawing: shown on the first visit, and again when its button is pressed. */
import { type ReactNode, useEffect, useRef } from 'react'
import { DAY, logger } from '../../base'
import { Cache } from '../../local'
import { showBeautyDialog, text } from '../../ui'
import styles from './order.module.css'

export interface Tutorial {
  readonly note: string
  /** Tells the ways of drawing apart: each has a tutorial that is confirmed for itself. */
  readonly topic: string
  /** Stands above the text. */
  readonly picture?: ReactNode
}

export function openTutorial({ note, picture }: Tutorial, onConfirm?: () => void): void {
  void showBeautyDialog({
    type: 'info',
    body: (
      <>
        {picture}
        <div className={styles.tutorial}>{note}</div>
      </>
    ),
    confirmBtnText: text('got-it'),
    showCancelBtn: true,
    onConfirmBtnTap(close) {
      onConfirm?.()
      close()
    },
  })
}

/** Opens it by itself, until the user has confirmed it; a month later it comes once more. */
export function useFirstTutorial(tutorial: Tutorial | undefined): void {
  const given = useRef(tutorial).current
  useEffect(() => {
    if (!given) return
    const flag = `creative:tutorials:${given.topic}:dialog` as const
    const remember = () => {
      Cache.setBool(flag, false, 30 * DAY).catch(error =>
        logger.warn('That a tutorial was read could not be kept', error),
      )
    }
    let isOpen = true
    Cache.boolGet(flag).then(
      isNew => isNew && isOpen && openTutorial(given, remember),
      error => logger.warn('Whether a tutorial was read is not known', error),
    )
    return () => {
      isOpen = false
    }
  }, [given])
}
