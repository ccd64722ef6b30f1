/** The screens of the notes. */
import type { Screens } from '../ui'

export const NOTE_SCREENS = {
  '/groupSettingPage': {
    title: '档案分组',
    load: async () => (await import('./list')).GroupSettingView,
  },
} satisfies Partial<Screens>
