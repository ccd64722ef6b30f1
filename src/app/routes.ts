/** The screen of every path: joined from the features, each of which names its own. */
import { ACCOUNT_SCREENS } from '../account'
import { ADMIN_SCREENS } from '../admin'
import { CHART_SCREENS } from '../charts'
import { CHAT_SCREENS } from '../chat'
import { ISLAND_SCREENS } from '../island'
import { NOTE_SCREENS } from '../notes'
import type { Screens } from '../ui'
import { loadSettingPage } from './setting-tab'

export const SCREENS: Screens = {
  '/': { title: '瓴枢', load: async () => (await import('./index-page')).IndexPage },
  '/setting': { title: '我的', load: loadSettingPage },
  ...NOTE_SCREENS,
  ...CHAT_SCREENS,
  ...ACCOUNT_SCREENS,
  ...ISLAND_SCREENS,
  ...ADMIN_SCREENS,
  ...CHART_SCREENS,
}
