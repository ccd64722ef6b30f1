/** How the pages that set a new password do so, and hand the sign-in page below what has become of the account. */
import { useState } from 'react'
import type { JsonRecord } from '../../base'
import { mayHaveBeenCarriedOut } from '../../servers'
import {
  errorText,
  type Link,
  linkTo,
  navigator,
  showErrorMessage,
  showSuccessMessage,
  text,
  useBackGuard,
  useBusy,
  useIsShown,
} from '../../ui'

export interface ReturnedAccount {
  readonly username: string
  /** What was typed below is an old one then, and nobody sees it behind its dots. */
  readonly hasNewPassword: boolean
}

export interface NewPasswordTexts {
  readonly done: string
  /** When the server does not say why. */
  readonly refused: string
  /** What to do when the answer alone may have been lost. */
  readonly unanswered: string
}

export const signInPath = (username: string): Link => linkTo('/login', { username })

/**
 * Gives what sends the password, and closes the page when the server has taken it. The arrow, the system's back and a
 * swipe take the account along, too.
 */
export function useNewPassword(
  username: string,
  texts: NewPasswordTexts,
): (request: () => Promise<JsonRecord>) => void {
  const isShown = useIsShown()
  const busy = useBusy()
  const [isUnanswered, setUnanswered] = useState(false)
  const close = (hasNewPassword: boolean) => {
    if (navigator.canPop) navigator.pop({ username, hasNewPassword } satisfies ReturnedAccount)
    else navigator.go(signInPath(username))
  }
  useBackGuard(() => {
    close(busy.state || isUnanswered)
    return false
  })

  const send = async (request: () => Promise<JsonRecord>) => {
    const { Ok, Msg } = await request()
    if (Ok === true) {
      showSuccessMessage(texts.done)
      if (isShown()) close(true)
    } else if (typeof Msg === 'string' && Msg !== '') showErrorMessage(Msg)
    else showSuccessMessage(texts.refused)
  }
  const onFailure = (error: unknown) => {
    const reason = errorText(error)
    if (!mayHaveBeenCarriedOut(error)) return showErrorMessage(reason)
    setUnanswered(true)
    showErrorMessage(`${reason}\n${texts.unanswered}`, { duration: 6000 })
  }
  return request => void busy.run(() => send(request), { cover: text('processing-wait'), onFailure })
}
