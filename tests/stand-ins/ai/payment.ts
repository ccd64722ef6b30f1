/** The credits on sale. A payment app tells the server of a payment, or the phone brings what the app said. */
import type { AiServer } from '../ai-server'
import { Answer, type Request } from '../stand-in'

/** An order as a test finds it again, in `kept('payment-orders', [])`. */
export interface PaymentOrder {
  readonly id: string
  readonly user_id: number
  readonly product_id: string
  isPaid: boolean
}

const PRODUCTS = [
  { id: 'small', name: '500 积分', quota: 500, retail_price: 5, retail_price_usd: 1 },
  {
    id: 'middle',
    name: '3000 积分',
    quota: 3000,
    retail_price: 30,
    retail_price_usd: 5,
    recommend: true,
    description: '约可提问 300 次，适合经常使用的朋友。',
  },
  { id: 'large', name: '1 百万积分', quota: 1_000_000, retail_price: 998, retail_price_usd: 140 },
]

export function addRoutes(server: AiServer): void {
  const orders = server.kept<PaymentOrder[]>('payment-orders', [])
  // The number comes from the length of the list, so the first order is "order-1". Ids stay unique
  // only as long as no order is taken out of the list.
  const create = (userId: number, { body }: Request): PaymentOrder => {
    const { product_id } = body as { product_id: string }
    const order = { id: `order-${orders.length + 1}`, user_id: userId, product_id, isPaid: false }
    orders.push(order)
    return order
  }

  server.on('GET', '/v1/payment/products', () => ({
    consume: PRODUCTS.map(product => ({ ...product, expire_policy: '365d', expire_policy_text: '1 年' })),
    note: '1. 积分购买后**立即到账**；\n2. 如有疑问，请联系客服。',
  }))
  // The order of these fields matters: `create` runs for `payment_id` first, so `orders.length`
  // already counts the new order, and the first one gets "order-1" together with "prepay-1".
  server.onUser('POST', '/v1/payment/wechatpay/', ({ id }, request) => ({
    payment_id: create(id, request).id,
    app_id: 'wx0000000000000000',
    partner_id: '1900000109',
    prepay_id: `prepay-${orders.length}`,
    package: 'Sign=WXPay',
    noncestr: 'a1b2c3',
    timestamp: '1767225600',
    sign: 'signed',
  }))
  server.onUser('POST', '/v1/payment/others', ({ id }, request) => {
    const order = create(id, request)
    // The order id travels inside `params`, under the same name that the client-confirm route
    // looks for in the result.
    return { payment_id: order.id, params: `out_trade_no=${order.id}`, sandbox: true }
  })
  server.onUser('POST', '/v1/payment/others/client-confirm', (_account, { body }) => {
    const { result = '' } = body as Record<string, string>
    // The id ends at the first character that is no letter, digit, underscore or hyphen:
    // "out_trade_no=order-3&total=5" gives "order-3". Without a match `pay` gets an empty id,
    // finds no order and does nothing.
    pay(server, /out_trade_no=([\w-]+)/.exec(result)?.[1] ?? '')
    return { status: 'success' }
  })
  server.onUser('GET', '/v1/payment/status/:id', ({ id }, { params }) => {
    // An order of another user is answered like one that does not exist.
    const order = orders.find(entry => entry.id === params.id && entry.user_id === id)
    return order ? { success: order.isPaid, note: '' } : new Answer(404, { error: 'order not found' })
  })
}

/** What the payment app's own server says: credits are granted once, however often it is said. */
export function pay(server: AiServer, orderId: string): void {
  const order = server.kept<PaymentOrder[]>('payment-orders', []).find(({ id }) => id === orderId)
  const account = server.accounts.all.find(({ id }) => id === order?.user_id)
  // Nothing happens for an unknown order, for one whose account is no longer listed, or for one
  // already paid. This last check is what keeps a repeated message from granting twice.
  if (!order || !account || order.isPaid) return
  order.isPaid = true
  const { quota, name } = PRODUCTS.find(({ id }) => id === order.product_id)!
  server.accounts.grant(account, quota, `购买 ${name}`)
}
