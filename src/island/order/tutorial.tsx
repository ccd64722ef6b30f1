/** The tutorial of a way of drawing: shown on the first visit, and again when its button is pressed. */
import { type ReactNode, useEffect, useRef } from 'react'
import { DAY, logger } from '../../base'
import { Cache } from '../../local'
import { showAlert, text } from '../../ui'
import styles from './order.module.css'

export interface Tutorial {
  readonly note: string
  /** Tells the ways of drawing apart: each has a tutorial that is confirmed for itself. */
  readonly topic: string
  /** Stands above the text. */
  readonly picture?: ReactNode
}

/** Tells whether the user has confirmed it. */
export function openTutorial({ note, picture }: Tutorial): Promise<boolean> {
  return showAlert({
    type: 'info',
    body: (
      <>
        {picture}
        <div className={styles.tutorial}>{note}</div>
      </>
    ),
    confirmText: text('got-it'),
    withCancel: true,
  })
}

/** Opens it by itself, until the user has confirmed it; a month later it comes once more. */
export function useFirstTutorial(tutorial: Tutorial | undefined): void {
  const given = useRef(tutorial).current
  useEffect(() => {
    if (!given) return
    const flag = `creative:tutorials:${given.topic}:dialog` as const
    let isOpen = true
    const show = async () => {
      const isNew = await Cache.boolGet(flag)
      if (isNew && isOpen && (await openTutorial(given))) await Cache.setBool(flag, false, 30 * DAY)
    }
    show().catch(error => logger.warn('Whether a tutorial was read is not known', error))
    return () => {
      isOpen = false
    }
  }, [given])
}
