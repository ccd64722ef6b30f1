/** What stands on the screen when the application could not start: why, and a way to try again. */
import { useLayoutEffect } from 'react'
import { errorText, showTheme } from '../ui'
import styles from './start-failure.module.css'

export function StartFailure({ error }: { readonly error: unknown }) {
  // The user's own look may not have come, with the rest of the storage.
  useLayoutEffect(() => showTheme(), [])
  const isTaken = error instanceof Error && error.name === 'StorageTakenError'
  return (
    <main className={styles.page}>
      <h1 className={styles.title}>{isTaken ? '瓴枢已经打开' : '启动失败'}</h1>
      <p className={styles.text}>{errorText(error)}</p>
      {/* Starting over from nothing is the one state that is surely sound. Over plain http it only leads here again. */}
      {isSecureContext && (
        <button type="button" className={styles.button} onClick={() => location.reload()}>
          再试一次
        </button>
      )}
    </main>
  )
}
