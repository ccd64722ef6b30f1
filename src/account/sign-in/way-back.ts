/** How the pages that lie on the sign-in page hand it the account that was typed. */
import { type Link, linkTo, navigator, useBackGuard } from '../../ui'

export const signInPath = (username: string): Link => linkTo('/login', { username })

/** The arrow, the system's back and a swipe all take the account along. */
export function useWayBack(account: string): void {
  useBackGuard(() => {
    returnToSignIn(account)
    return false
  })
}

/** Closes the page; the sign-in page takes its place where none lies below. */
export function returnToSignIn(account?: string): void {
  if (navigator.canPop) navigator.pop(account)
  else navigator.go(account === undefined ? '/login' : signInPath(account))
}
