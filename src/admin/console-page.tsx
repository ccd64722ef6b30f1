/** The frame of the console's pages: no background picture, and a content that stays readable on a wide screen. */
import type { ReactNode } from 'react'
import { ContentPage } from '../ui'
import styles from './console.module.css'

export function ConsolePage(props: { readonly actions?: ReactNode; readonly children: ReactNode }) {
  return (
    <ContentPage actions={props.actions}>
      <div className={styles.content}>{props.children}</div>
    </ContentPage>
  )
}
