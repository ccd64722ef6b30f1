/** The ground of the chat's pages: the user's own picture, or the colour of all pages, on which cards are seen. */
import type { ReactNode } from 'react'
import { provided } from '../../base'
import { SettingRepository } from '../../local'
import { BackgroundContainer } from '../../ui'
import styles from './chat-ground.module.css'

export function ChatGround(props: {
  /** False: no picture. */
  readonly picture?: boolean
  /** The content fills the page and scrolls by itself. */
  readonly fixed?: boolean
  readonly children: ReactNode
}) {
  const { picture = true, fixed } = props
  return (
    <div className={styles.ground} data-fixed={fixed || undefined}>
      <BackgroundContainer setting={provided(SettingRepository)} enabled={picture} maxWidth={1000}>
        {props.children}
      </BackgroundContainer>
    </div>
  )
}
