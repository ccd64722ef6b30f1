/** The page of each plugin, loaded when it first comes into sight. */
import type { ComponentType } from 'react'
import { EmptyView, onDemand } from '../../ui'

type LoadPage = () => Promise<ComponentType>

/** By the plugin's title. */
const PLUGIN_PAGES: Readonly<Record<string, LoadPage>> = {
  日历: async () => (await import('../calendar')).CalendarWidget,
  六壬: async () => (await import('../form')).LiurenPaipanInputWidget,
  奇门: async () => (await import('../form')).QimenPaipanInputWidget,
  八字: async () => (await import('../form')).BaziPaipanInputWidget,
  紫微: async () => (await import('../ziwei')).ZiweiPaipanInputWidget,
  六爻: async () => (await import('../liuyao')).LiuyaoPaipanInputWidget,
  随笔: async () => (await import('../quick-note')).ShannianInputWidget,
}

const pages = new Map(Object.entries(PLUGIN_PAGES).map(([title, load]) => [title, onDemand(load)]))

/** Loads pages ahead, so that they are there when the user turns to them. */
export function preparePages(titles: readonly string[]): void {
  for (const title of titles) pages.get(title)?.prepare()
}

export function PluginPage({ title }: { readonly title: string }) {
  const Screen = pages.get(title)
  return Screen ? <Screen /> : <EmptyView>插件配置错误，请重装后再试！</EmptyView>
}
