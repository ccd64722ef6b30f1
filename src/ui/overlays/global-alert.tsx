/** The banner with the latest announcement of the AI service's operator. */
import { useEffect, useState } from 'react'
import { GlobalEvent } from '../../base'
import { aiServer, type GlobalAlertEvent } from '../../servers'
import { onDemand } from '../pages/on-demand'
import { openLink } from '../pages/open-link'
import styles from './errors.module.css'

const Markdown = onDemand(async () => (await import('../markdown')).Markdown)

const GROUNDS: Readonly<Record<string, string>> = { error: '#FC914F', warning: '#FC914F', info: '#125387' }
const OTHER_GROUND = '#4CAF50'

/** Whether the announcement is for the page with that id. One without a message takes an earlier one away. */
export function concernsPage({ pages }: GlobalAlertEvent, pageId: string): boolean {
  return pages.length === 0 || pages.includes(pageId)
}

export function GlobalAlert({ pageId }: { readonly pageId: string }) {
  const [alert, setAlert] = useState<GlobalAlertEvent>(aiServer.lastAlert)
  useEffect(
    () =>
      GlobalEvent.on('global-alert', data => {
        const next = data as GlobalAlertEvent
        if (concernsPage(next, pageId)) setAlert(next)
      }),
    [pageId],
  )
  if (!alert.message || !concernsPage(alert, pageId)) return null
  return (
    <div className={styles.alert} style={{ background: GROUNDS[alert.type] ?? OTHER_GROUND }}>
      <Markdown data={alert.message} onUrlTap={target => void openLink(target)} />
    </div>
  )
}
