/** How the pages that lie on a sign-in page hand it what has become of the account. */
import { type Link, linkTo, navigator, useBackGuard } from '../../ui'

export interface ReturnedAccount {
  readonly username: string
  /** What was typed below is an old one then, and nobody sees it behind its dots. */
  readonly hasNewPassword: boolean
}

export const signInPath = (username: string): Link => linkTo('/login', { username })

/** The arrow, the system's back and a swipe all take the account along; a new password may still be on its way. */
export function useWayBack(username: string, isSending: boolean): void {
  useBackGuard(() => {
    returnToSignIn({ username, hasNewPassword: isSending })
    return false
  })
}

/** Closes the page; the sign-in page takes its place where none lies below. */
export function returnToSignIn(account: ReturnedAccount): void {
  if (navigator.canPop) navigator.pop(account)
  else navigator.go(signInPath(account.username))
}
