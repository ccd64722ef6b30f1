/** The clock on the wall, to the minute. */
import { useEffect, useState } from 'react'
import type { CivilTime } from '../calendar'
import { device } from '../platform'

/** Calls `read` whenever another minute begins and when the application comes into sight, until it is stopped. */
export function everyMinute(read: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>
  const wait = () => {
    timer = setTimeout(next, 60_000 - (device().clock.now() % 60_000))
  }
  const next = () => {
    clearTimeout(timer)
    read()
    wait()
  }
  wait()
  // Timers sleep while the application lies in the background.
  document.addEventListener('visibilitychange', next)
  return () => {
    clearTimeout(timer)
    document.removeEventListener('visibilitychange', next)
  }
}

export function useMinute(): CivilTime {
  const [now, setNow] = useState(() => device().clock.civil())
  useEffect(() => everyMinute(() => setNow(device().clock.civil())), [])
  return now
}
