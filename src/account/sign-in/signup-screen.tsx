/** Registers a notes account with a code that is sent to it. */
import { useState } from 'react'
import { AuthServer } from '../../servers'
import { EnhancedButton, leaveTextField, showSuccessMessage, text, useBusy, VerifyCodeInput } from '../../ui'
import { isEmail } from './account-rules'
import {
  AccountField,
  ConsentRow,
  FormPage,
  isReady,
  NewPasswordField,
  ProductName,
  showFailure,
  showRefusal,
  useIsShown,
} from './form-page'
import { returnToSignIn, signInPath, useWayBack } from './way-back'

export function SignupScreen({ username }: { readonly username: string | undefined }) {
  const [typed, setAccount] = useState(username ?? '')
  const [password, setPassword] = useState('')
  const [code, setCode] = useState('')
  const [hasConsent, setConsent] = useState(false)
  const isShown = useIsShown()
  const busy = useBusy()
  const account = typed.trim()

  useWayBack(account, busy.state)

  const signUp = () => {
    leaveTextField()
    const form = { account, password: password.trim(), code: code.trim(), hasConsent }
    if (!isReady(form, 'signUp')) return
    const send = async () => {
      const answer = await AuthServer.signupWithPassword(account, form.password, form.code)
      if (answer.Ok !== true) return showRefusal(answer, '注册失败！')
      showSuccessMessage('注册成功！')
      if (isShown()) returnToSignIn({ username: account, hasNewPassword: true })
    }
    void busy.run(send, {
      cover: text('processing-wait'),
      onFailure: error => showFailure(error, '账号可能已经注册成功，请先试着登录。'),
    })
  }

  return (
    <FormPage pathBelow={() => signInPath(account)} onSubmit={signUp}>
      <ProductName />
      <AccountField value={typed} onChanged={setAccount} />
      <NewPasswordField value={password} onChanged={setPassword} labelText={text('password')} />
      <VerifyCodeInput
        value={code}
        onChanged={setCode}
        canSend={() => isReady({ account }, 'sendCode')}
        sendCode={() => AuthServer.sendSignupVerifyCode(account)}
        sentMessage={() => text('verify-code-send-success') + text(isEmail(account) ? 'email' : 'phone')}
      />
      <ConsentRow value={hasConsent} onChanged={setConsent} />
      <EnhancedButton title={text('create-account')} height={46} onPressed={signUp} />
    </FormPage>
  )
}
