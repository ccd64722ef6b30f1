/** The payments that users made for credits. */
import { type AdminPaymentHistory, AiApi } from '../../servers'
import { linkTo, navigator } from '../../ui'
import styles from '../console.module.css'
import { ConsolePage } from '../console-page'
import { EntryCard, Tags } from '../entry-card'
import { formatInstant } from '../format'
import { SearchablePages } from '../searchable-pages'

export const PaymentHistoriesPage = () => (
  <ConsolePage>
    <SearchablePages load={AiApi.adminPaymentHistories}>
      {payment => <PaymentCard key={payment.id} payment={payment} />}
    </SearchablePages>
  </ConsolePage>
)

const PaymentCard = ({ payment }: { readonly payment: AdminPaymentHistory }) => (
  <EntryCard
    onTap={() => void navigator.push(linkTo('/admin/users/:id', { id: payment.userId }))}
    topCorner={
      <b data-trial={payment.environment.toLowerCase() !== 'production' || undefined}>
        {payment.environment}
      </b>
    }
    bottomCorner={formatInstant(payment.purchaseAt, 'yyyy-MM-dd HH:mm')}
  >
    <span className={styles.payment}>
      #{payment.id} <b>￥{payment.retailPrice}</b> <span>用户@{payment.userId}</span>
    </span>
    <Tags tags={payment.source === null ? [] : [payment.source]} />
  </EntryCard>
)
