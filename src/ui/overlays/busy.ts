/** Work that a button starts: one run at a time, under a cover if wanted, and its error is shown. */
import { useState } from 'react'
import { Store } from '../../base'
import { explainError } from '../pages/page-errors'
import { useBloc } from '../pages/use-bloc'
import { showErrorMessage, showLoading } from './toast'

export interface BusyOptions {
  /** Covers the screen with this text until the work ends. */
  readonly cover?: string
  /** Takes the place of the short message with the error's text. */
  readonly onFailure?: (error: unknown) => void
}

/** A screen that hangs is worse than a second tap; the button itself stays busy. */
const LONGEST_COVER = 120_000

/** Its state tells whether something runs. */
export class Busy extends Store<boolean> {
  constructor() {
    super(false)
  }

  /** Does nothing while earlier work runs. */
  async run(work: () => unknown, options: BusyOptions = {}): Promise<void> {
    if (this.state) return
    this.emit(true)
    const uncover = options.cover === undefined ? undefined : showLoading(options.cover, LONGEST_COVER)
    try {
      await work()
    } catch (error) {
      if (options.onFailure) options.onFailure(error)
      else showErrorMessage((await explainError(error)).text)
    } finally {
      uncover?.()
      this.emit(false)
    }
  }
}

/** For buttons of a component; those that share one never run side by side. */
export function useBusy(): Busy {
  const [busy] = useState(() => new Busy())
  useBloc(busy)
  return busy
}
