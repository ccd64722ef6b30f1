/** The casting home: one page for each plugin that the user has switched on, with their titles above. */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { prepareChart } from '../../charts'
import { preferences } from '../../local'
import { ConfigManager, reportUsage } from '../../notes'
import { leaveTextField, Pager, useBackgrounds } from '../../ui'
import styles from './page-container.module.css'
import { PluginPage, schoolOfPage } from './plugin-pages'
import { checkUpdate } from './update-reminder'

const SELECTED_PAGE = 'selectPageId'

/** Long enough for the page to be drawn and used. */
const PREPARATION_DELAY = 800

export function PageContainer() {
  const [titles] = useState(() => ConfigManager.getShowPlugins().map(({ pluginName }) => pluginName))
  const [selected, setSelected] = useState(() => rememberedPage(titles.length))
  const bar = useRef<HTMLDivElement>(null)
  const flat = useBackgrounds().currentPicture !== undefined

  useEffect(() => {
    reportUsage(1)
    return checkUpdate()
  }, [])

  useEffect(() => {
    const school = schoolOfPage(titles[selected])
    if (!school) return
    const timer = setTimeout(() => prepareChart(school), PREPARATION_DELAY)
    return () => clearTimeout(timer)
  }, [titles, selected])

  useLayoutEffect(() => {
    const label = bar.current!.children[selected] as HTMLElement | undefined
    if (label) bar.current!.scrollLeft = label.offsetLeft - (bar.current!.clientWidth - label.offsetWidth) / 2
  }, [selected])

  const select = (page: number) => {
    leaveTextField()
    preferences().set(SELECTED_PAGE, page)
    setSelected(page)
  }

  return (
    <div className={styles.home}>
      <header className={styles.bar} data-flat={flat || undefined}>
        <div ref={bar} className={styles.titles}>
          {titles.map((title, page) => (
            <button
              key={title}
              type="button"
              className={styles.title}
              aria-current={page === selected ? 'page' : undefined}
              onClick={() => page !== selected && select(page)}
            >
              {title}
            </button>
          ))}
        </div>
      </header>
      <Pager count={titles.length} page={selected} onPageChanged={select}>
        {page => <PluginPage title={titles[page]!} />}
      </Pager>
    </div>
  )
}

/** Plugins may have been switched off since. */
function rememberedPage(count: number): number {
  const remembered = preferences().getInt(SELECTED_PAGE) ?? 0
  return Math.max(0, Math.min(remembered, count - 1))
}
