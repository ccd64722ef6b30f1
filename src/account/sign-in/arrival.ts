/** Where a sign-in ends: on the home page or the page that asked for it, with a welcome for who has just signed up. */
import { showWelcomeDialog } from '../../chat'
import type { SignInResp } from '../../servers'
import { navigator } from '../../ui'

export function goHome(answer: SignInResp): void {
  navigator.go('/')
  welcome(answer)
}

export function welcome({ isNewUser, reward }: SignInResp): void {
  if (isNewUser) void showWelcomeDialog(reward)
}
