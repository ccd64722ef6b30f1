/** Switches the pages of the casting home on and off; one of them stays. */
import { Switch } from 'antd-mobile'
import { useState } from 'react'
import { ConfigManager, PLUGINS_CONFIG_KEY } from '../../notes'
import { Toast } from '../../ui'
import styles from './settings.module.css'

export function PluginsListView() {
  const [plugins, setPlugins] = useState(() => ConfigManager.getPlugins(PLUGINS_CONFIG_KEY))
  const rows = [...plugins.values()].sort((a, b) => a.sortValue - b.sortValue)

  const show = (name: string, isShown: boolean): void => {
    if (!isShown && rows.every(plugin => plugin.pluginName === name || plugin.showStatus !== 1)) {
      Toast.show('必须保留至少一个功能展示!')
      return
    }
    const changed = new Map(plugins)
    changed.set(name, { ...plugins.get(name)!, showStatus: isShown ? 1 : 0 })
    setPlugins(changed)
    ConfigManager.setPlugins(PLUGINS_CONFIG_KEY, changed)
  }

  return (
    <div className={styles.panel}>
      {rows.map(({ pluginName, showStatus }) => (
        <div key={pluginName} className={styles.plugin} role="group" aria-label={pluginName}>
          <span className={styles.label}>{pluginName}</span>
          <Switch
            className={styles.switch}
            checked={showStatus === 1}
            onChange={isShown => show(pluginName, isShown)}
          />
        </div>
      ))}
    </div>
  )
}
