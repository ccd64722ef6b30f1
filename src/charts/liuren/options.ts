/** What the user can set on a Liu Ren board: its layout, what it shows, and what is chosen on its pages. */
import { ConfigManager, LIUREN_HELP_CONFIG_KEY } from '../../notes'
import type { BaseNoteWidgetState, BoardProps, ChartViewState } from '../frame'
import type { LiurenChart } from './chart'

/** In the order in which the preferences count them. */
export const LAYOUTS = {
  ShuPaiGeZi: '竖排带宫格',
  ShuPai: '竖排-纯文字',
  HengPai: '横排-纯文字',
  ShiErGongGe: '十二宫格',
  YuanPai: '圆盘-六壬运移盘',
  YuanPai2: '圆盘-六壬运移盘2',
}
export type LayoutStyle = keyof typeof LAYOUTS
export const LAYOUT_STYLES = Object.keys(LAYOUTS) as LayoutStyle[]

/** By the preferences that keep them, with their first values. */
export const SWITCHES = {
  /** The pages under the board. */
  lrShowHelpView: true,
  /** The lesson's classical types. */
  lrShowKetiHeaderView: false,
  /** The buttons that step through the hours. */
  lrShowDateChageButton: false,
  /** The growth stages of the day's stem. */
  lrShowRiChenChangSheng: false,
  lrShowDungan: false,
  lrShowMainShensha: false,
  lrShowTongDaoLine: false,
  /** The generals by the other noble person, too. */
  lrShowYinYangGuiRen: true,
  lrShowWuxingColor: true,
  /** The earth branches with their trigrams. */
  lrShowDiPan: false,
  lrHeaderCenterAlign: false,
}
export type LiurenSwitch = keyof typeof SWITCHES

/** The pages under the board, in their order. */
const HELP_TITLES = ['直指', '神煞', '旺衰', '批注', '集应钤', '案例', '占法', '取象'] as const
export type HelpTitle = (typeof HELP_TITLES)[number]

export interface LiurenChoices {
  /** Whose spirits the palaces show. */
  readonly spiritCategory: string
  /** What the user asks about, on the page of rules. */
  readonly topic: string
  readonly helpTabs: readonly HelpTitle[]
}

export type LiurenView = BaseNoteWidgetState<LiurenChart, LiurenSwitch, LiurenChoices>
export type LiurenState = ChartViewState<LiurenChart, LiurenSwitch, LiurenChoices>
export type LiurenProps = BoardProps<LiurenChart, LiurenSwitch, LiurenChoices>

export const layoutOf = ({ layoutIndex }: Pick<LiurenState, 'layoutIndex'>): LayoutStyle =>
  LAYOUT_STYLES[layoutIndex]

/** Those that the settings leave on; all of them when none is. */
export function shownHelpTabs(): readonly HelpTitle[] {
  const plugins = ConfigManager.getPlugins(LIUREN_HELP_CONFIG_KEY)
  const shown = HELP_TITLES.filter(title => plugins.get(title)?.showStatus === 1)
  return shown.length > 0 ? shown : HELP_TITLES
}
