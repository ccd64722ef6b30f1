/** The tab 我的, with the panels that casting gives it; also as a page of its own. */
import type { ComponentType } from 'react'
import { Page } from '../ui'

export async function loadSettingTab(): Promise<ComponentType> {
  const [{ SettingScreen }, panels] = await Promise.all([
    import('../account/settings'),
    import('../casting/settings'),
  ])
  return () => <SettingScreen {...panels} />
}

/** Unlike the tab, it needs a bar with a way back. */
export async function loadSettingPage(): Promise<ComponentType> {
  const SettingTab = await loadSettingTab()
  return () => (
    <Page scroll={false}>
      <SettingTab />
    </Page>
  )
}
