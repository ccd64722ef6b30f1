/** The Da Liu Ren chart view: what the frame of all chart views is set up with for this school. */
import type { Note } from '../../notes'
import { BaseNoteWidget, type ChartViewDefinition, type MenuEntry, THEME_ENTRY } from '../frame'
import { LiurenBoard } from './board-view'
import { castChart, type LiurenChart } from './chart'
import { copyText } from './copy-text'
import { HelpTabSettings, helpTabs } from './help'
import { LAYOUTS_ENTRY } from './layouts-dialog'
import styles from './liuren-widget.module.css'
import {
  LAYOUT_STYLES,
  type LayoutStyle,
  type LiurenChoices,
  type LiurenState,
  type LiurenSwitch,
  layoutOf,
  SWITCHES,
  shownHelpTabs,
} from './options'

const inLayouts =
  (...layouts: readonly LayoutStyle[]) =>
  (state: Pick<LiurenState, 'layoutIndex'>): boolean =>
    layouts.includes(layoutOf(state))

const MENU: readonly MenuEntry<LiurenChart, LiurenSwitch, LiurenChoices>[] = [
  THEME_ENTRY,
  LAYOUTS_ENTRY,
  { label: '顶部居中', turns: 'lrHeaderCenterAlign' },
  { label: '常用神煞', turns: 'lrShowMainShensha' },
  { label: '显日长生', turns: 'lrShowRiChenChangSheng', isShown: inLayouts('ShiErGongGe', 'ShuPaiGeZi') },
  { label: '显示课体', turns: 'lrShowKetiHeaderView' },
  { label: '显示遁干', turns: 'lrShowDungan', isShown: inLayouts('ShuPai', 'ShuPaiGeZi', 'ShiErGongGe') },
  { label: '阴阳贵人', turns: 'lrShowYinYangGuiRen', isShown: inLayouts('ShuPaiGeZi', 'ShiErGongGe') },
  {
    label: '显示通道',
    turns: 'lrShowTongDaoLine',
    isShown: inLayouts('ShiErGongGe', 'ShuPaiGeZi', 'YuanPai', 'YuanPai2'),
  },
  { label: '显示地盘', turns: 'lrShowDiPan', isShown: inLayouts('ShiErGongGe') },
  { label: '显示辅助', turns: 'lrShowHelpView' },
  { label: '显五行色', turns: 'lrShowWuxingColor' },
  { label: '切换时间', turns: 'lrShowDateChageButton' },
  {
    label: '复制竖排',
    copies: (chart, note, { switches }) =>
      copyText(chart, note, {
        showsHiddenStems: switches.lrShowDungan,
        showsTypes: switches.lrShowKetiHeaderView,
      }),
  },
  {
    label: '复制横排',
    copies: (chart, note, { switches }) =>
      copyText(chart, note, { isHorizontal: true, showsTypes: switches.lrShowKetiHeaderView }),
    isShown: inLayouts('HengPai'),
  },
]

const DEFINITION: ChartViewDefinition<LiurenChart, LiurenSwitch, LiurenChoices> = {
  school: 'liuren',
  pageTitle: ({ state }) =>
    layoutOf(state) === 'YuanPai' ? <span className={styles.longTitle}>大六壬运移盘</span> : '大六壬',
  cast: castChart,
  Board: LiurenBoard,
  switches: SWITCHES,
  choices: () => ({ spiritCategory: '常用', topic: '婚姻', helpTabs: shownHelpTabs() }),
  layoutKey: 'layoutTypeId',
  layoutStyles: LAYOUT_STYLES,
  tabs: ({ choices }) => helpTabs(choices.helpTabs),
  helpViewKey: 'lrShowHelpView',
  TabBarEnd: HelpTabSettings,
  menu: MENU,
  texts: ['Title', 'PaipanAnswer', 'PaipanFeedback'],
  hasWatermark: true,
  widthAlone: 400,
}

export function LiurenWidget({ note }: { readonly note: Note }) {
  return <BaseNoteWidget definition={DEFINITION} note={note} />
}
