/** Reminds of a newer version that the version check has found: once a day, and three times for each version. */
import { APP_VERSION, configuration } from '../../base'
import { dateText } from '../../calendar'
import { device } from '../../platform'
import { DialogTool, openExternal } from '../../ui'

const MOST_REMINDERS = 3
const DELAY = 5000

/** Reminds after a while, unless the returned function is called before. */
export function checkUpdate(): () => void {
  const timer = setTimeout(() => {
    const version = dueUpdate()
    if (version !== undefined) remind(version)
  }, DELAY)
  return () => clearTimeout(timer)
}

/** The version to remind of now; it then counts as reminded of. */
export function dueUpdate(): string | undefined {
  const { preferences, clock } = device()
  const version = preferences.getString('lastUpdateVersion') ?? ''
  if (!isNewer(version, APP_VERSION)) return undefined
  const countKey = `updateNotifyCount_${version}`
  const count = preferences.getInt(countKey) ?? 0
  const today = dateText(clock.civil())
  if (preferences.getString('lastUpdateNotifyDate') === today || count >= MOST_REMINDERS) return undefined
  preferences.set('lastUpdateNotifyDate', today)
  preferences.set(countKey, count + 1)
  return version
}

/** Both must have three parts, all of them numbers. */
function isNewer(version: string, present: string): boolean {
  const [offered, own] = [version, present].map(text =>
    /^(\d+)\.(\d+)\.(\d+)$/.exec(text)?.slice(1).map(Number),
  )
  if (!offered || !own) return false
  const different = offered.findIndex((part, place) => part !== own[place])
  return different >= 0 && offered[different]! > own[different]!
}

function remind(version: string): void {
  const { webSite } = configuration()
  const goThere = (close: () => void) => {
    close()
    void openExternal(webSite)
  }
  DialogTool.showConfrimDialog('更新提醒', goThere, {
    content: `有新版本 ${version} 更新，请前往更新！\n官网: ${new URL(webSite).host}`,
    confirmText: '前往更新',
    cancelText: '稍后更新',
  })
}
