/** The frame of the forms that order a drawing: tutorial, announcements, further options, and the button that orders. */
import { QuestionCircleOutline } from 'antd-mobile-icons'
import type { ReactNode } from 'react'
import { provided } from '../../base'
import { SettingRepository } from '../../local'
import {
  AdvancedButton,
  BackgroundContainer,
  EnhancedButton,
  feel,
  GlobalAlert,
  leaveTextField,
  Page,
  PageAction,
  text,
  useBusy,
  useLossGuard,
} from '../../ui'
import styles from './order.module.css'
import { tellFailedOrder } from './place-order'
import { openTutorial, type Tutorial, useFirstTutorial } from './tutorial'

export function OrderForm(props: {
  /** Without one it is that of the route. */
  readonly title?: string
  readonly tutorial: Tutorial | undefined
  /** Checks the input and places the order. One order at a time. */
  readonly onGenerate: () => Promise<void> | void
  /** Of the further options; left out when there are none. */
  readonly expanded?: boolean
  readonly onToggle?: (expanded: boolean) => void
  readonly children: ReactNode
}) {
  const { title, onToggle } = props
  const tutorial = props.tutorial?.note ? props.tutorial : undefined
  const busy = useBusy()
  useFirstTutorial(tutorial)
  // What has been ordered is shown, and not left behind.
  useLossGuard(() => !busy.state, busy.state)
  const generate = () => {
    leaveTextField()
    feel()
    void busy.run(props.onGenerate, { onFailure: tellFailedOrder })
  }
  return (
    <Page
      title={title}
      header={<GlobalAlert pageId="creative_create" />}
      actions={
        tutorial && (
          <PageAction label="帮助" onPress={() => void openTutorial(tutorial)}>
            <QuestionCircleOutline />
          </PageAction>
        )
      }
    >
      <BackgroundContainer setting={provided(SettingRepository)} enabled={false} maxWidth={500}>
        <div className={styles.form}>
          {props.children}
          {onToggle && <AdvancedButton expanded={props.expanded ?? false} onToggle={onToggle} />}
          <div className={styles.generate}>
            <EnhancedButton title={text('generate')} disabled={busy.state} onPressed={generate} />
          </div>
        </div>
      </BackgroundContainer>
    </Page>
  )
}
