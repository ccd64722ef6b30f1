/** The ways to pay, as the server offers them, and the sheet that asks for one. */
import {
  Ability,
  type PaymentProduct,
  retailPriceText,
  retailPriceUSDText,
  supportStripe,
} from '../../servers'
import { LineIcon, openListSelectDialog, text } from '../../ui'
import styles from './payment.module.css'

export type PaymentWay = 'wechat-pay' | 'alipay' | 'stripe'

interface WayRow {
  readonly way: PaymentWay
  readonly name: string
  /** What it charges, where the page shows another currency. */
  readonly price: (product: PaymentProduct) => string
  readonly color: string
  readonly icon: string
  readonly isOffered: (product: PaymentProduct) => boolean
}

const SPEECH = 'M4 11c0-4 3.6-7 8-7s8 3 8 7-3.6 7-8 7c-1 0-2-.2-2.9-.5L5.5 19.5l.7-3.3C4.8 14.9 4 13 4 11z'
const PURSE =
  'M4 8h14.5A1.5 1.5 0 0 1 20 9.5v9a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18.5zM4 8l11-3.5V8M16 14h.5'
const CARD = 'M3.5 6h17v12h-17zM3.5 10h17M7 14.5h4'

const WAYS: readonly WayRow[] = [
  {
    way: 'wechat-pay',
    name: '微信支付',
    price: retailPriceText,
    color: '#07a853',
    icon: SPEECH,
    isOffered: () => Ability.enableWechatPay(),
  },
  {
    way: 'alipay',
    name: '支付宝',
    price: retailPriceText,
    color: '#1677ff',
    icon: PURSE,
    isOffered: () => Ability.enableOtherPay(),
  },
  {
    way: 'stripe',
    name: 'Stripe',
    price: retailPriceUSDText,
    color: '#635bff',
    icon: CARD,
    isOffered: product => Ability.enableStripe() && supportStripe(product),
  },
]

/** Completes with the choice, or with nothing when the sheet was closed. */
export async function choosePaymentWay(
  product: PaymentProduct,
  isInDollars: boolean,
): Promise<PaymentWay | undefined> {
  let chosen: PaymentWay | undefined
  const items = WAYS.filter(row => row.isOffered(product)).map(row => ({
    title: (
      <WayTitle row={row} price={row.way === 'stripe' || isInDollars ? row.price(product) : undefined} />
    ),
    value: row.way,
  }))
  const choose = ({ value }: { readonly value: PaymentWay }) => {
    chosen ??= value
    return true
  }
  await openListSelectDialog(items, choose, { title: text('select-payment-method'), heightFactor: 0.3 })
  return chosen
}

function WayTitle({ row, price }: { readonly row: WayRow; readonly price: string | undefined }) {
  return (
    <span className={styles.way}>
      <span className={styles.wayIcon} style={{ background: row.color }}>
        <LineIcon path={row.icon} size={14} />
      </span>
      {row.name}
      {price !== undefined && <small className={styles.wayPrice}>({price})</small>}
    </span>
  )
}
