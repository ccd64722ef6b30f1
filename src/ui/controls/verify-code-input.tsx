/** The field for a verification code, with a button that sends one and then counts down. */
import { useEffect, useRef, useState } from 'react'
import { device } from '../../platform'
import { showErrorMessage, showSuccessMessage } from '../overlays/toast'
import { text } from '../texts'
import { errorText } from '../texts/errors'
import { digitsOnly, OutlinedField } from './text-fields'
import styles from './text-fields.module.css'

const WAIT_SECONDS = 60

export function VerifyCodeInput(props: {
  readonly value: string
  readonly onChanged: (code: string) => void
  /** Whether a code can be asked for; shows its own error. */
  readonly canSend: () => boolean
  /** Asks the server to send a code; gives the id of the code. */
  readonly sendCode: () => Promise<string>
  readonly afterCodeSent?: (id: string) => void
  /** Takes the place of the usual message. */
  readonly sentMessage?: () => string
}) {
  const [sending, setSending] = useState(false)
  const [sentAt, setSentAt] = useState<number>()
  const [remaining, setRemaining] = useState(0)
  const mounted = useRef(false)

  useEffect(() => {
    mounted.current = true
    return () => {
      mounted.current = false
    }
  }, [])

  useEffect(() => {
    if (sentAt === undefined) return
    const timer = setInterval(() => {
      const left = secondsLeft(sentAt, device().clock.now())
      setRemaining(left)
      if (left === 0) clearInterval(timer)
    }, 1000)
    return () => clearInterval(timer)
  }, [sentAt])

  async function send(): Promise<void> {
    if (sending || !props.canSend()) return
    setSending(true)
    try {
      const id = await props.sendCode()
      // The page has gone: nobody waits for the code any more.
      if (!mounted.current) return
      props.afterCodeSent?.(id)
      setRemaining(WAIT_SECONDS)
      setSentAt(device().clock.now())
      showSuccessMessage(props.sentMessage?.() ?? text('verify-code-send-success'))
    } catch (error) {
      if (!mounted.current) return
      setRemaining(0)
      setSentAt(undefined)
      showErrorMessage(errorText(error))
    } finally {
      if (mounted.current) setSending(false)
    }
  }

  return (
    <div className={styles.code}>
      <OutlinedField
        value={props.value}
        onChanged={typed => props.onChanged(digitsOnly(typed).slice(0, 6))}
        labelText={text('verify-code')}
        hintText={text('verify-code-input-tips')}
        inputMode="numeric"
        autoComplete="one-time-code"
      />
      <button
        type="button"
        className={styles.send}
        disabled={remaining > 0 || sending}
        onClick={() => void send()}
      >
        {remaining > 0 ? `${remaining} ${text('retry-in-seconds')}` : text('send-verify-code')}
      </button>
    </div>
  )
}

/** Follows the clock, not the ticks, so that late ticks do not slow the countdown. */
export function secondsLeft(sentAt: number, now: number): number {
  return Math.max(0, WAIT_SECONDS - Math.max(0, Math.floor((now - sentAt) / 1000)))
}
