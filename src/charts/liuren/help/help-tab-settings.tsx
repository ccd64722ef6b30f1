/** The gear at the end of the tabs: which pages stand under the board. */
import { SetOutline } from 'antd-mobile-icons'
import { LIUREN_HELP_CONFIG_KEY } from '../../../notes'
import { PluginsListView } from '../../../notes/settings'
import { showCentre } from '../../../ui'
import { type LiurenView, shownHelpTabs } from '../options'
import styles from './help-tab-settings.module.css'

export const HelpTabSettings = ({ view }: { readonly view: LiurenView }) => (
  <button type="button" className={styles.gear} aria-label="辅助项" onClick={() => openSettings(view)}>
    <SetOutline />
  </button>
)

/** The switches keep themselves; the tabs follow with the word "完成". */
function openSettings(view: LiurenView): void {
  void showCentre(close => (
    <div className={styles.dialog}>
      <header className={styles.head}>
        <h2>辅助项</h2>
        <button
          type="button"
          onClick={() => {
            view.choose({ helpTabs: shownHelpTabs() })
            close()
          }}
        >
          完成
        </button>
      </header>
      <PluginsListView configKey={LIUREN_HELP_CONFIG_KEY} />
    </div>
  ))
}
