/** The lines above every layout, and the common spirits. */
import { memo } from 'react'
import { type Line, Runs } from '../frame'
import { headerOf } from './header'
import styles from './header-view.module.css'
import type { LiurenProps } from './options'
import { mainSpirits } from './spirits'

type Props = Pick<LiurenProps, 'chart' | 'view'> & { readonly isColored: boolean }

export const HeaderView = memo(({ chart, view, isColored }: Props) => {
  const { moment, pillars, decade } = headerOf(chart, view.note, view.opened, isColored)
  return (
    <header className={styles.header}>
      {moment && <div className={styles.moment}>{moment}</div>}
      <Parts className={styles.pillars} parts={pillars} />
      <Parts className={styles.decade} parts={decade} />
    </header>
  )
})

export const MainSpirits = memo(({ chart, isColored }: Omit<Props, 'view'>) => (
  <Parts className={styles.spirits} parts={mainSpirits(chart, isColored)} />
))

const Parts = (props: { readonly className: string; readonly parts: readonly Line[] }) => (
  <div className={props.className}>
    {props.parts.map((line, index) => (
      <span key={index}>
        <Runs line={line} />
      </span>
    ))}
  </div>
)
