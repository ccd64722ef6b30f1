/** The ring that counts down while a drawing is awaited. */
import { ProgressCircle } from 'antd-mobile'
import { useEffect, useRef, useState } from 'react'
import { SECOND } from '../../base'
import { device } from '../../platform'
import { showSuccessMessage } from '../../ui'
import styles from './result.module.css'
import { cycleAt } from './waiting'

export function CountDownProgressBar({ seconds }: { readonly seconds: number }) {
  const [start] = useState(() => device().clock.now())
  const [now, setNow] = useState(start)
  useEffect(() => {
    const timer = setInterval(() => setNow(device().clock.now()), SECOND / 4)
    return () => clearInterval(timer)
  }, [])
  const { index, length, left } = cycleAt(Math.max(0, now - start) / SECOND, seconds)
  const wasToldToWait = useRef(false)
  useEffect(() => {
    if (index === 0 || wasToldToWait.current) return
    wasToldToWait.current = true
    showSuccessMessage('当前排队人数较多，还需要等待一下哦')
  }, [index])
  return (
    <ProgressCircle className={styles.ring} percent={(100 * left) / length}>
      <span className={styles.seconds} role="timer">
        {left}
      </span>
    </ProgressCircle>
  )
}
