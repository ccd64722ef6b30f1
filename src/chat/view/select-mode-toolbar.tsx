/** Takes the place of the input field while messages are being selected. */
import { DeleteOutline } from 'antd-mobile-icons'
import { LineIcon, navigator, SHARE_ICON, showErrorMessage, text } from '../../ui'
import { ChatShareScreen } from './chat-share-screen'
import { LEAVE_ICON, SELECT_ICON } from './icons'
import { shareMessageOf } from './message-details'
import type { ChatPreviewController } from './preview-controller'
import styles from './select-mode-toolbar.module.css'

export function SelectModeToolbar(props: {
  readonly controller: ChatPreviewController
  /** Deletes the selected messages, where that is possible. */
  readonly onDelete?: (() => void) | undefined
}) {
  const { controller, onDelete } = props
  const share = () => {
    const selected = controller.selectedMessages()
    if (selected.length === 0) showErrorMessage(text('no-message-selected'), { duration: 5000 })
    else void navigator.pushPage(<ChatShareScreen messages={selected.map(shareMessageOf)} />)
  }
  const actions = [
    { title: text('share'), icon: <LineIcon path={SHARE_ICON} size={20} />, onTap: share },
    {
      title: text('select-all'),
      icon: <LineIcon path={SELECT_ICON} size={20} />,
      onTap: () => controller.selectAll(),
    },
    onDelete
      ? { title: text('delete'), icon: <DeleteOutline fontSize={20} />, onTap: onDelete }
      : {
          title: '退出',
          icon: <LineIcon path={LEAVE_ICON} size={20} />,
          onTap: () => controller.exitSelectMode(),
        },
  ]
  return (
    <div className={styles.bar}>
      {actions.map(({ title, icon, onTap }) => (
        <button key={title} type="button" onClick={onTap}>
          {icon}
          {title}
        </button>
      ))}
    </div>
  )
}
