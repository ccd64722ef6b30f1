/** The tab 我的, with the panels that casting gives it. */
import type { ComponentType } from 'react'

export async function loadSettingTab(): Promise<ComponentType> {
  const [{ SettingScreen }, panels] = await Promise.all([
    import('../account/settings'),
    import('../casting/settings'),
  ])
  return () => <SettingScreen {...panels} />
}
