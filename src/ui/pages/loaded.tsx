/** What is loaded from a server or a store: waiting, failed with a way to try again, empty, or there. */
import { DotLoading } from 'antd-mobile'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { errorText, type WayOn, wayOn } from '../texts/errors'
import styles from './loaded.module.css'
import { navigator } from './navigator'
import { RetryView } from './retry-view'

export interface Loaded<T> {
  readonly data: T | undefined
  readonly failure: unknown
  /** Loads once more; what is there stays until the new answer has come. */
  readonly reload: () => Promise<void>
}

/** Loads when the component appears, and again when one of the keys has changed. */
export function useLoaded<T>(load: () => Promise<T>, keys: readonly unknown[] = []): Loaded<T> {
  const [answer, setAnswer] = useState<{ readonly data?: T; readonly failure?: unknown }>({})
  const latest = useRef(load)
  latest.current = load
  // Only the newest request may answer.
  const turn = useRef(0)
  const reload = useCallback(async () => {
    const own = ++turn.current
    try {
      const data = await latest.current()
      if (own === turn.current) setAnswer({ data })
    } catch (failure) {
      if (own === turn.current) setAnswer(before => ({ ...before, failure }))
    }
  }, [])
  useEffect(() => {
    setAnswer({})
    void reload()
    return () => {
      turn.current += 1
    }
  }, [reload, ...keys])
  return { data: answer.data, failure: answer.failure, reload }
}

/** Draws what was loaded. A failure hides nothing that is already there. */
export function LoadedView<T>(props: {
  readonly data: T | undefined
  readonly failure: unknown
  readonly onRetry: () => unknown
  /** Shown in place of an empty list. */
  readonly empty?: ReactNode
  readonly children: (data: T) => ReactNode
}) {
  const { data, failure, empty } = props
  if (data === undefined) {
    return failure === undefined ? <Waiting /> : <FailedView error={failure} onRetry={props.onRetry} />
  }
  if (empty !== undefined && Array.isArray(data) && data.length === 0) return <EmptyView>{empty}</EmptyView>
  return props.children(data)
}

function Waiting() {
  return (
    <div className={styles.state} role="status" aria-label="加载中">
      <DotLoading />
    </div>
  )
}

export function FailedView({ error, onRetry }: { readonly error: unknown; readonly onRetry: () => unknown }) {
  const way = wayOn(error)
  const follow = async ({ path }: WayOn) => {
    await navigator.push(path)
    await onRetry()
  }
  return (
    <RetryView error={error} message={errorText(error)} onRetry={onRetry}>
      {way && (
        <button type="button" className={styles.way} onClick={() => void follow(way)}>
          {way.confirm}
        </button>
      )}
    </RetryView>
  )
}

export function EmptyView({ children }: { readonly children: ReactNode }) {
  return <div className={`${styles.state} ${styles.text}`}>{children}</div>
}
