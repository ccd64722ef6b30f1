/** The pages under the board. */
import type { ChartTab } from '../../frame'
import type { LiurenChart } from '../chart'
import type { HelpTitle, LiurenChoices, LiurenSwitch } from '../options'
import { GeneralsPage } from './generals-page'
import { CasesPage, CommentaryPage, OldBookPage } from './lesson-pages'
import { SpiritsPage } from './spirits-page'
import { StagesPage } from './stages-page'
import { TopicsPage } from './topics-page'

export { HelpTabSettings } from './help-tab-settings'

type Tab = ChartTab<LiurenChart, LiurenSwitch, LiurenChoices>

const PAGES: Readonly<Record<HelpTitle, Tab['page']>> = {
  直指: CommentaryPage,
  神煞: SpiritsPage,
  旺衰: StagesPage,
  批注: 'notes',
  集应钤: OldBookPage,
  案例: CasesPage,
  占法: TopicsPage,
  取象: GeneralsPage,
}

export const helpTabs = (titles: readonly HelpTitle[]): Tab[] =>
  titles.map(title => ({ title, page: PAGES[title] }))
