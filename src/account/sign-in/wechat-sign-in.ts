/**
 * Signs in with WeChat: asks it who the user is, then the servers whether they know them. An answer of WeChat counts
 * once, and only for the request that waits: its state tells. So a code that somebody slips in signs nobody in.
 */
import { device, type WeChatAnswer } from '../../platform'
import { AccountApi, AiApi, LanguageText, RequestError, type SignInResp } from '../../servers'
import { showAlert, text } from '../../ui'

let stopWaiting: (() => void) | undefined

/** The code for the server; nothing when a later request has taken the place of this one, or it was given up. */
export async function askWeChatForCode(): Promise<string | undefined> {
  giveUpWeChat()
  const { wechat, random } = device()
  const state = random.uuid()
  let unsubscribe = (): void => undefined
  const answered = new Promise<Extract<WeChatAnswer, { kind: 'auth' }> | undefined>(resolve => {
    stopWaiting = () => resolve(undefined)
    unsubscribe = wechat.subscribe(answer => {
      if (answer.kind === 'auth' && answer.state === state) resolve(answer)
    })
  })
  try {
    if (!(await wechat.sendAuth('snsapi_userinfo', state))) throw new LanguageText('install-wechat-first')
    const answer = await answered
    if (!answer) return undefined
    if (answer.errCode !== 0 && answer.message) throw new RequestError(answer.message)
    if (answer.errCode !== 0 || !answer.code) throw new LanguageText('sign-in-failed')
    return answer.code
  } finally {
    unsubscribe()
  }
}

/** For the screen that closes. */
export function giveUpWeChat(): void {
  stopWaiting?.()
}

/** The servers' answer to a code of WeChat; nothing when the user would rather sign in with an account they have. */
export async function signInWithCode(code: string): Promise<SignInResp | undefined> {
  const { token, exist } = await AccountApi.trySignInWithWechat(code)
  return exist || (await wantsNewAccount()) ? AiApi.signInWithWechat(token) : undefined
}

function wantsNewAccount(): Promise<boolean> {
  return showAlert({
    type: 'confirm',
    title: text('tips'),
    text: text('wechat-bind-confirm'),
    confirmText: text('direct-signin-due-no-account'),
    cancelText: text('bind-ex-account'),
    withCancel: true,
  })
}
