/** Every grant and purchase of credits, with what has become of it. */
import { useEffect } from 'react'
import { instantText } from '../../base'
import { AiApi, endOf, type QuotaDetail } from '../../servers'
import { ContentPage, Credit, RefreshedView, text, useLoaded } from '../../ui'
import styles from './credits.module.css'
import { OpenOrders } from './open-orders'

export function PaymentHistoryScreen() {
  const loaded = useLoaded(AiApi.quotaDetails)
  const { reload } = loaded
  useEffect(() => {
    const askAboutOrders = async () => {
      if (await OpenOrders.current()?.ask()) await reload()
    }
    void askAboutOrders()
  }, [reload])
  return (
    <ContentPage>
      <RefreshedView loaded={loaded}>
        {({ details }) => (
          <ul className={styles.list}>
            {details.map(entry => (
              <Grant key={entry.id} entry={entry} />
            ))}
          </ul>
        )}
      </RefreshedView>
    </ContentPage>
  )
}

function Grant({ entry }: { readonly entry: QuotaDetail }) {
  const { note, quota, createdAt, periodEndAt } = entry
  const mark = endOf(entry)
  return (
    <li className={styles.card}>
      <span className={styles.origin}>
        <span className={styles.title}>{note || '购买'}</span>
        <time className={styles.small}>{instantText(createdAt, { withTime: true })}</time>
      </span>
      <span className={styles.amount}>
        <Credit count={quota} plusPrefix unit=" 积分" fontWeight={500} color="inherit" />
        <span className={styles.small}>{instantText(periodEndAt)} 过期</span>
      </span>
      {mark && (
        <span className={styles.mark} data-mark={mark}>
          {text(mark)}
        </span>
      )}
    </li>
  )
}
