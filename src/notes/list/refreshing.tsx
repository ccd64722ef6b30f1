/** Loading anew: when a page opens, when the user pulls it down or asks for it, and when the connection is back. */
import { PullToRefresh } from 'antd-mobile'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { twoDigits } from '../../calendar'
import { device } from '../../platform'
import styles from './refreshing.module.css'

export interface Refreshing {
  /** first: the page has just opened. */
  readonly phase: 'first' | 'running' | 'done' | 'failed'
  /** When it last succeeded: 07:42. */
  readonly updatedAt?: string
  /** Tells whether it succeeded. */
  readonly refresh: () => Promise<boolean>
}

/** Runs `load`, which tells whether it succeeded, when the page opens and whenever it is asked to. */
export function useRefresh(load: () => Promise<boolean>): Refreshing {
  const [state, setState] = useState<Omit<Refreshing, 'refresh'>>({ phase: 'first' })
  const hasFailed = useRef(false)
  const refresh = useCallback(async () => {
    setState(before => (before.phase === 'first' ? before : { ...before, phase: 'running' }))
    const isDone = await load()
    hasFailed.current = !isDone
    setState(before => (isDone ? { phase: 'done', updatedAt: timeNow() } : { ...before, phase: 'failed' }))
    return isDone
  }, [load])
  useEffect(() => {
    void refresh()
    return device().connectivity.subscribe(isOnline => {
      if (isOnline && hasFailed.current) void refresh()
    })
  }, [refresh])
  return { ...state, refresh }
}

function timeNow(): string {
  const { hour, minute } = device().clock.civil()
  return `${hour}:${twoDigits(minute)}`
}

/** What is pulled down to load anew. It lies in the element that scrolls. */
export function RefreshArea(props: { readonly refreshing: Refreshing; readonly children: ReactNode }) {
  const { phase, updatedAt, refresh } = props.refreshing
  const texts = {
    pulling: '下拉进行刷新',
    canRelease: '松开进行刷新',
    refreshing: '正在刷新',
    complete: phase === 'failed' ? '刷新失败！' : '刷新完成',
  }
  return (
    <div className={styles.area}>
      <PullToRefresh
        threshold={70}
        headHeight={64}
        completeDelay={1000}
        onRefresh={refresh}
        renderText={status => (
          <div className={styles.text}>
            {texts[status]}
            {updatedAt && <small>上次更新 {updatedAt}</small>}
          </div>
        )}
      >
        {props.children}
      </PullToRefresh>
    </div>
  )
}

/** Shows its content only after a while, so that what passes quickly shows nothing. */
export function Later(props: { readonly after: number; readonly children: ReactNode }) {
  const [isDue, setDue] = useState(props.after === 0)
  useEffect(() => {
    const timer = setTimeout(() => setDue(true), props.after)
    return () => clearTimeout(timer)
  }, [props.after])
  return isDue ? props.children : null
}
