/** Takes the place of the input field while messages are being selected. */
import { LineIcon, navigator, SHARE_ICON, showErrorMessageEnhanced, text } from '../../ui'
import { ChatShareScreen } from './chat-share-screen'
import { LEAVE_ICON, SELECT_ICON } from './icons'
import { shareMessageOf } from './message-details'
import type { ChatPreviewController } from './preview-controller'
import styles from './select-mode-toolbar.module.css'

export function SelectModeToolbar({ controller }: { readonly controller: ChatPreviewController }) {
  const share = () => {
    const selected = controller.selectedMessages()
    if (selected.length === 0) showErrorMessageEnhanced(text('no-message-selected'))
    else void navigator.pushPage(<ChatShareScreen messages={selected.map(shareMessageOf)} />)
  }
  const actions = [
    { title: text('share'), icon: SHARE_ICON, onTap: share },
    { title: text('select-all'), icon: SELECT_ICON, onTap: () => controller.selectAllMessage() },
    { title: '退出', icon: LEAVE_ICON, onTap: () => controller.exitSelectMode() },
  ]
  return (
    <div className={styles.bar}>
      {actions.map(({ title, icon, onTap }) => (
        <button key={title} type="button" onClick={onTap}>
          <LineIcon path={icon} size={20} />
          {title}
        </button>
      ))}
    </div>
  )
}
