/** Where a sign-in ends: on the home page, with a welcome for who has just signed up. */
import { showWelcomeDialog } from '../../chat'
import type { SignInResp } from '../../servers'
import { navigator } from '../../ui'

export function goHome({ isNewUser, reward }: Pick<SignInResp, 'isNewUser' | 'reward'>): void {
  navigator.go('/')
  if (isNewUser) void showWelcomeDialog(reward)
}
