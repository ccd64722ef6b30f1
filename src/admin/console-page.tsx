/** The frame of the console's pages: no background picture, and a content that stays readable on a wide screen. */
import type { ReactNode } from 'react'
import { provided } from '../base'
import { SettingRepository } from '../local'
import { BackgroundContainer, Page } from '../ui'
import styles from './console.module.css'

export function ConsolePage(props: {
  readonly title: ReactNode
  readonly actions?: ReactNode
  readonly children: ReactNode
}) {
  return (
    <Page title={props.title} actions={props.actions}>
      <BackgroundContainer setting={provided(SettingRepository)} enabled={false} maxWidth={1000}>
        <div className={styles.content}>{props.children}</div>
      </BackgroundContainer>
    </Page>
  )
}
