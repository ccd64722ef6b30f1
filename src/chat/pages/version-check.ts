/** Tells once of each new version that the AI server announces; of one that must be taken, at every opening. */
import { logger, provided } from '../../base'
import { SettingRepository } from '../../local'
import { AiApi } from '../../servers'
import { openExternal, showAlert } from '../../ui'

const LAST_VERSION = 'last_server_version'

export async function checkServerVersion(): Promise<void> {
  try {
    const { serverVersion, hasUpdate, forceUpdate, url, message } = await AiApi.versionCheck()
    const settings = provided(SettingRepository)
    if (settings.stringDefault(LAST_VERSION, '') === serverVersion && !forceUpdate) return
    if (hasUpdate) {
      void showAlert({
        type: 'success',
        text: message,
        confirmText: '去更新',
        onConfirm: () => void openExternal(url),
        withCancel: true,
        cancelText: '暂不更新',
      })
    }
    await settings.set(LAST_VERSION, serverVersion)
  } catch (error) {
    logger.warn('The newest version is not known', error)
  }
}
