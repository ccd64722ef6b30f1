/** Everything that runs before the first screen, in its order. What it provides lives until the process ends. */
import { logger, PathHelper, provide, useConfiguration } from '../base'
import { Cache, CacheRepository, openSystemDatabase, SettingRepository } from '../local'
import { useDevice } from '../platform'
import { openBrowserDevice } from '../platform/browser'
import { startServers } from '../servers'
import { startUi } from '../ui'

export async function startUp(): Promise<void> {
  const [device] = await Promise.all([openBrowserDevice(), loadConfiguration()])
  // biome-ignore lint/correctness/useHookAtTopLevel: not a hook of React
  useDevice(device)

  await PathHelper.init()
  const database = await openSystemDatabase()
  const settings = provide(SettingRepository, await SettingRepository.load(database))
  const cache = provide(CacheRepository, new CacheRepository(database))
  Cache.init(cache)
  void startServers(settings)
  startUi(settings)
}

/** The deployment's addresses and ids. Without the file, the delivered ones serve. */
async function loadConfiguration(): Promise<void> {
  try {
    const answer = await fetch('./configuration.json')
    if (!answer.ok) throw new Error(`configuration.json: ${answer.status}`)
    // biome-ignore lint/correctness/useHookAtTopLevel: not a hook of React
    useConfiguration(await answer.json())
  } catch (error) {
    logger.warn('The delivered configuration serves', error)
  }
}
