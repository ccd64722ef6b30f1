/** Sets a new password for the signed-in AI account, with a code that the notes server sends to its owner. */
import { useState } from 'react'
import { AccountApi, AiApi } from '../../servers'
import {
  EnhancedButton,
  leaveTextField,
  navigator,
  showSuccessMessage,
  text,
  useBusy,
  useIsShown,
  VerifyCodeInput,
} from '../../ui'
import { FormPage, isReady, NewPasswordField } from './form-page'

export function ChangePasswordScreen() {
  const [password, setPassword] = useState('')
  const [code, setCode] = useState('')
  const [codeId, setCodeId] = useState('')
  const isShown = useIsShown()
  const busy = useBusy()

  const change = () => {
    leaveTextField()
    const form = { password: password.trim(), code: code.trim(), codeId }
    if (!isReady(form, 'changeAiPassword')) return
    const send = async () => {
      const verifyCode = { verifyCodeId: codeId, verifyCode: form.code }
      await AiApi.resetPasswordByCodeSignedUser(form.password, verifyCode)
      showSuccessMessage(text('operate-success'))
      if (isShown() && navigator.canPop) navigator.pop()
    }
    void busy.run(send, { cover: text('processing-wait') })
  }

  return (
    <FormPage pathBelow={() => '/'} onSubmit={change}>
      <NewPasswordField value={password} onChanged={setPassword} />
      <VerifyCodeInput
        value={code}
        onChanged={setCode}
        canSend={() => true}
        // Without an address it goes to the one who is signed in.
        sendCode={() => AccountApi.sendResetPasswordCode('')}
        afterCodeSent={setCodeId}
      />
      <EnhancedButton title={text('ok')} height={45} onPressed={change} />
    </FormPage>
  )
}
