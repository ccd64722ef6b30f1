/** Greets who has just signed up. */
import { showAlert } from '../ui'

/** The reward: the credits that the new account was given. */
export function showWelcomeDialog(reward: number): Promise<unknown> {
  const gift = reward >= 1 ? `\n\n为了庆祝这一时刻，我们向您的账户赠送了 ${reward} 个积分。` : ''
  return showAlert({
    type: 'info',
    text: `恭喜您，账号创建成功！${gift}`,
    confirmText: '开始使用',
  })
}
