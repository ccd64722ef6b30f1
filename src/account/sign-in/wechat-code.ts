/**
 * Asks WeChat who the user is. An answer counts once, and only for the request that waits: its state tells. So a code
 * that somebody else slips in signs nobody in.
 */
import { device, type WeChatAnswer } from '../../platform'
import { LanguageText, RequestError } from '../../servers'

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
