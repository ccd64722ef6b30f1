/** Registers a notes account with a code that is sent to it. */
import { useState } from 'react'
import { AccountApi } from '../../servers'
import { EnhancedButton, leaveTextField, text, VerifyCodeInput } from '../../ui'
import { isEmail } from './account-rules'
import { AccountField, ConsentRow, FormPage, isReady, NewPasswordField, ProductName } from './form-page'
import { signInPath, useNewPassword } from './new-password'

export function SignupScreen({ username }: { readonly username: string | undefined }) {
  const [typed, setAccount] = useState(username ?? '')
  const [password, setPassword] = useState('')
  const [code, setCode] = useState('')
  const [hasConsent, setConsent] = useState(false)
  const account = typed.trim()
  const send = useNewPassword(account, {
    done: '注册成功！',
    refused: '注册失败！',
    unanswered: '账号可能已经注册成功，请先试着登录。',
  })

  const signUp = () => {
    leaveTextField()
    const form = { account, password: password.trim(), code: code.trim(), hasConsent }
    if (!isReady(form, 'signUp')) return
    send(() => AccountApi.signupWithPassword(account, form.password, form.code))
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
        sendCode={() => AccountApi.sendSignupVerifyCode(account)}
        sentMessage={() => text('verify-code-send-success') + text(isEmail(account) ? 'email' : 'phone')}
      />
      <ConsentRow value={hasConsent} onChanged={setConsent} />
      <EnhancedButton title={text('create-account')} height={46} onPressed={signUp} />
    </FormPage>
  )
}
