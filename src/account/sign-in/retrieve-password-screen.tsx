/** Sets a new password for an account, with a code that is sent to it. */
import { useState } from 'react'
import { AccountApi } from '../../servers'
import { EnhancedButton, leaveTextField, text, VerifyCodeInput } from '../../ui'
import { AccountField, FormPage, isReady, NewPasswordField } from './form-page'
import { signInPath, useNewPassword } from './new-password'

export function RetrievePasswordScreen({ username }: { readonly username: string | undefined }) {
  const [typed, setAccount] = useState(username ?? '')
  const [password, setPassword] = useState('')
  const [code, setCode] = useState('')
  const [codeId, setCodeId] = useState('')
  const account = typed.trim()
  const send = useNewPassword(account, {
    done: text('password-reset-ok'),
    refused: '重设密码失败！',
    unanswered: '密码可能已经重置，请先试着用新密码登录。',
  })

  const reset = () => {
    leaveTextField()
    const form = { account, password: password.trim(), code: code.trim(), codeId }
    if (!isReady(form, 'resetPassword')) return
    send(() => AccountApi.resetPasswordByCode(account, form.password, form.code))
  }

  return (
    <FormPage pathBelow={() => signInPath(account)} onSubmit={reset}>
      <AccountField value={typed} onChanged={setAccount} />
      <NewPasswordField value={password} onChanged={setPassword} />
      <VerifyCodeInput
        value={code}
        onChanged={setCode}
        canSend={() => isReady({ account }, 'sendCode')}
        sendCode={() => AccountApi.sendResetPasswordCode(account)}
        afterCodeSent={setCodeId}
      />
      <EnhancedButton title={text('reset-password')} height={46} onPressed={reset} />
    </FormPage>
  )
}
