/** Shows the ring's month general, and lets another one be chosen. */
import { useRef } from 'react'
import { BRANCHES } from '../../calendar'
import { showPopup } from '../../ui'
import styles from './month-general-button.module.css'
import type { QiMenProps } from './options'

export function MonthGeneralButton({ chart, view }: Pick<QiMenProps, 'chart' | 'view'>) {
  const button = useRef<HTMLButtonElement>(null)
  const { yueJiang } = chart.ring
  const choose = (general: number) => {
    view.note.LiuRenYuejiang = general
    view.resetPaipan({ yueJiangChoice: general })
  }
  const open = () =>
    showPopup(button.current!, close => (
      <div className={styles.list} role="listbox">
        {BRANCHES.map((branch, general) => (
          <button
            key={branch}
            type="button"
            role="option"
            aria-selected={branch === yueJiang}
            onClick={() => {
              close()
              choose(general)
            }}
          >
            {branch}
          </button>
        ))}
      </div>
    ))
  return (
    <div className={styles.row}>
      月将：
      <button ref={button} type="button" aria-label="月将" onClick={() => void open()}>
        {yueJiang}
      </button>
    </div>
  )
}
