/** What the pages with account forms share: the frame, the product's name, the consent and the sending. */
import type { KeyboardEvent, ReactNode } from 'react'
import { provided } from '../../base'
import { SettingRepository } from '../../local'
import {
  BackgroundContainer,
  isComposing,
  type Link,
  navigator,
  OutlinedField,
  Page,
  PasswordField,
  showErrorMessage,
  text,
} from '../../ui'
import { openLegalPage } from '../legal-pages'
import { type AccountForm, faultOf, type Purpose, withPasswordLength } from './account-rules'
import styles from './form-page.module.css'

export function FormPage(props: {
  /** Where the arrow leads when no page lies below. */
  readonly pathBelow: () => Link
  /** Takes the place of the arrow. */
  readonly leading?: ReactNode
  /** The last field's "go" on the keyboard does it too. */
  readonly onSubmit: () => void
  readonly children: ReactNode
}) {
  const setting = provided(SettingRepository)
  const goBack = () => {
    if (navigator.canPop) void navigator.back()
    else navigator.go(props.pathBelow())
  }
  const submitOnEnter = (event: KeyboardEvent<HTMLFormElement>) => {
    if (event.key !== 'Enter' || isComposing(event.nativeEvent) || !isLastField(event)) return
    event.preventDefault()
    props.onSubmit()
  }
  return (
    <Page leading={props.leading} onBack={goBack}>
      <BackgroundContainer
        setting={setting}
        enabled={setting.stringDefault('background-image', '') !== ''}
        maxWidth={400}
      >
        <form className={styles.form} onKeyDown={submitOnEnter} onSubmit={event => event.preventDefault()}>
          {props.children}
        </form>
      </BackgroundContainer>
    </Page>
  )
}

function isLastField({ currentTarget, target }: KeyboardEvent<HTMLFormElement>): boolean {
  const fields = currentTarget.querySelectorAll('input:not([type=checkbox])')
  return fields[fields.length - 1] === target
}

/** The product's name; colours run through it when the page opens. */
export function ProductName() {
  return <h2 className={styles.product}>瓴枢</h2>
}

export function AccountField(props: { readonly value: string; readonly onChanged: (text: string) => void }) {
  return (
    <OutlinedField
      {...props}
      labelText={text('account')}
      hintText={text('account-input-tips')}
      inputMode="email"
      autoComplete="username"
    />
  )
}

export function NewPasswordField(props: {
  readonly value: string
  readonly onChanged: (text: string) => void
  readonly labelText?: string
}) {
  return (
    <PasswordField
      labelText={text('new_password')}
      {...props}
      hintText={text('password-input-tips')}
      autoComplete="new-password"
    />
  )
}

export function InviteCodeField(props: {
  readonly value: string
  readonly onChanged: (text: string) => void
}) {
  return (
    <OutlinedField {...props} labelText={text('invite-code')} hintText={text('invite-code-input-tips')} />
  )
}

export function ConsentRow(props: { readonly value: boolean; readonly onChanged: (value: boolean) => void }) {
  return (
    <div className={styles.consent}>
      <label className={styles.agree}>
        <input
          type="checkbox"
          className={styles.box}
          checked={props.value}
          onChange={event => props.onChanged(event.target.checked)}
        />
        {text('read-and-agree')}
      </label>
      <button type="button" className={styles.link} onClick={() => openLegalPage('terms')}>
        《{text('user_terms')}》
      </button>
      {text('and-word')}
      <button type="button" className={styles.link} onClick={() => openLegalPage('privacy')}>
        《{text('privacy_policy')}》
      </button>
    </div>
  )
}

/** Shows the form's first fault, if it has one. */
export function isReady(form: AccountForm, purpose: Purpose): boolean {
  const fault = faultOf(form, purpose)
  if (fault) showErrorMessage(withPasswordLength(text(fault), purpose))
  return !fault
}
