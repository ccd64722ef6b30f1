/** The tab 我的, with the panels that casting gives it. */
import type { ComponentType } from 'react'
import { EmptyView } from '../ui'

const PaipanSettingView = () => <EmptyView>排盘选项</EmptyView>
const PluginsListView = () => <EmptyView>功能管理</EmptyView>

export async function loadSettingTab(): Promise<ComponentType> {
  const { SettingScreen } = await import('../account/settings')
  return () => <SettingScreen PaipanSettingView={PaipanSettingView} PluginsListView={PluginsListView} />
}
