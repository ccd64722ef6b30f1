/** The page of each plugin, loaded when it first comes into sight. */
import type { ComponentType } from 'react'
import { logger } from '../../base'
import { EmptyView, FailedView, useLoaded } from '../../ui'

type Page = ComponentType
type LoadPage = () => Promise<Page>

/** A page that is still to come. */
const coming =
  (title: string): LoadPage =>
  async () =>
  () => <EmptyView>{title}</EmptyView>

/** By the plugin's title. */
const PLUGIN_PAGES: Readonly<Record<string, LoadPage>> = {
  日历: async () => (await import('../calendar')).CalendarWidget,
  六壬: async () => (await import('../form')).LiurenPaipanInputWidget,
  奇门: async () => (await import('../form')).QimenPaipanInputWidget,
  八字: async () => (await import('../form')).BaziPaipanInputWidget,
  紫微: coming('紫微'),
  六爻: coming('六爻'),
  随笔: coming('随笔'),
}

/** Pages that have been loaded once are drawn without a pause. */
const loadedPages = new Map<string, Page>()

async function loadPage(title: string): Promise<Page> {
  const page = loadedPages.get(title) ?? (await PLUGIN_PAGES[title]!())
  loadedPages.set(title, page)
  return page
}

/** Loads pages ahead, so that they are there when the user turns to them. */
export function preparePages(titles: readonly string[]): void {
  for (const title of titles) {
    if (title in PLUGIN_PAGES)
      loadPage(title).catch(error => logger.warn(`${title} is not loaded yet`, error))
  }
}

export function PluginPage({ title }: { readonly title: string }) {
  if (!(title in PLUGIN_PAGES)) return <EmptyView>插件配置错误，请重装后再试！</EmptyView>
  return <LoadedPage title={title} />
}

function LoadedPage({ title }: { readonly title: string }) {
  const { data, failure, reload } = useLoaded(() => loadPage(title), [title])
  const Screen = loadedPages.get(title) ?? data
  if (Screen) return <Screen />
  return failure === undefined ? null : <FailedView error={failure} onRetry={reload} />
}
