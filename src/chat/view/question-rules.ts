/** What holds wherever a question is typed. */
import type { KeyboardEvent } from 'react'
import { Ability } from '../../servers'
import { isComposing } from '../../ui'

export const LONGEST_QUESTION = 150_000

/** Those who bring a service of their own need no account. */
export const mayAsk = (): boolean => Ability.isUserLogon() || Ability.enableLocalOpenAI()

/** Enter sends, once however long it is held, and with Shift breaks the line. Without `send` it does nothing. */
export const sendOnEnter = (send: (() => void) | undefined) => (event: KeyboardEvent) => {
  // While an input method composes, Enter takes its word.
  if (event.key !== 'Enter' || event.shiftKey || isComposing(event.nativeEvent)) return
  event.preventDefault()
  if (!event.repeat) send?.()
}
