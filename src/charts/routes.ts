/** The screens of the charts. */
import type { Screens } from '../ui'

export const CHART_SCREENS = {
  '/paipanview': { title: '排盘', load: async () => (await import('./detail-page')).DetailPage },
} satisfies Partial<Screens>
