/** Everything that runs before the first screen, in its order. What it provides lives until the process ends. */
import { configuration, logger, PathHelper, provide, useConfiguration } from '../base'
import { Cache, CacheRepository, openSystemDatabase, SettingRepository } from '../local'
import { DbNoteProvider } from '../notes'
import { type Device, useDevice } from '../platform'
import { openBrowserDevice } from '../platform/browser'
import { startServers } from '../servers'
import { startUi } from '../ui'

export async function startUp(): Promise<void> {
  const [device] = await Promise.all([openBrowserDevice(), loadConfiguration()])
  useDevice(device)

  console.info('init db on app start')
  await DbNoteProvider.instance.ready()
  await PathHelper.init()
  const database = await openSystemDatabase()
  const settings = provide(SettingRepository, await SettingRepository.load(database))
  Cache.init(provide(CacheRepository, new CacheRepository(database)))
  void startServers(settings)

  // The AI half enters here: its back-ends, its stores over `database`, and the factory of its chat machines.
  // The Liu Ren commentary, which is loaded while the first screen shows, enters here.
  void DbNoteProvider.instance.syncAll()

  startUi(settings)
  registerWithWeChat(device)
}

/** The deployment's addresses and ids. Without the file, the delivered ones serve. */
async function loadConfiguration(): Promise<void> {
  try {
    const answer = await fetch('./configuration.json')
    if (!answer.ok) throw new Error(`configuration.json: ${answer.status}`)
    useConfiguration(await answer.json())
  } catch (error) {
    logger.warn('The delivered configuration serves', error)
  }
}

/** Sign-in, payment and sharing through WeChat rely on it, and report for themselves when it failed. */
function registerWithWeChat(device: Device): void {
  const { wechatAppId, wechatUniversalLink } = configuration()
  device.wechat
    .register(wechatAppId, wechatUniversalLink)
    .catch(error => logger.warn('WeChat did not register the application', error))
}
