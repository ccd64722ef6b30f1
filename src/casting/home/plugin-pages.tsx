/** The page of each plugin, loaded when it first comes into sight. */
import type { ComponentType } from 'react'
import { SCHOOL_CODES, SCHOOLS, type School, withDistricts } from '../../notes'
import { EmptyView, type OnDemand, onDemand } from '../../ui'

type LoadPage = () => Promise<ComponentType>

const FORMS: Readonly<Record<School, LoadPage>> = {
  liuren: async () => (await import('../form')).LiurenPaipanInputWidget,
  qimen: async () => (await import('../form')).QimenPaipanInputWidget,
  bazi: async () => (await import('../form')).BaziPaipanInputWidget,
  ziwei: async () => (await import('../ziwei')).ZiweiPaipanInputWidget,
  liuyao: async () => (await import('../liuyao')).LiuyaoPaipanInputWidget,
}

/** By the plugin's title. */
const pages: ReadonlyMap<string, OnDemand<object>> = new Map([
  ['日历', onDemand(async () => (await import('../calendar')).CalendarWidget)],
  ['随笔', onDemand(async () => (await import('../quick-note')).ShannianInputWidget)],
  ...SCHOOL_CODES.map(
    school => [SCHOOLS[school].name, onDemand(() => withDistricts(FORMS[school]()))] as const,
  ),
])

/** The school whose charts the page casts, if any. */
export function schoolOfPage(title: string | undefined): School | undefined {
  return SCHOOL_CODES.find(school => SCHOOLS[school].name === title)
}

export function PluginPage({ title }: { readonly title: string }) {
  const Screen = pages.get(title)
  return Screen ? <Screen /> : <EmptyView>插件配置错误，请重装后再试！</EmptyView>
}
