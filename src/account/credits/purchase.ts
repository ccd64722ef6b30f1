/** A purchase of credits, from the choice of a way to pay to what the payment app says in the end. */
import { HOUR } from '../../base'
import { device, type WeChatAnswer, type WeChatOrder } from '../../platform'
import {
  AiApi,
  LanguageText,
  mayHaveBeenCarriedOut,
  type PaymentProduct,
  RequestError,
  requireNetwork,
  type WechatPaymentCreatedResponse,
} from '../../servers'
import { Busy, ChartDialogs, covered, showError, showErrorMessage } from '../../ui'
import { inTime, PATIENCE } from '../patience'
import type { OpenOrder, OpenOrders } from './open-orders'
import { choosePaymentWay, type PaymentWay } from './payment-ways'

/** One at a time, whichever page it began on and however long the payment app takes. */
export const payments = /* @__PURE__ */ new Busy()

const IN_PROCESS = '支付处理中，请稍后查看购买历史确认结果'

export interface Purchase {
  readonly product: PaymentProduct
  /** The page shows dollars. */
  readonly isInDollars: boolean
  /** Those of the user who buys. */
  readonly orders: OpenOrders
}

export async function purchase({ product, isInDollars, orders }: Purchase): Promise<void> {
  const work = async () => {
    requireNetwork()
    // Whoever learns now that an earlier order was paid wants no other one.
    if (orders.list.length > 0 && (await covered(inTime(orders.ask())))) return
    if (mayPayTwice(orders) && !(await wantsToPayAgain())) return
    const way = await choosePaymentWay(product, isInDollars)
    if (way) await PAY[way](product, orders)
  }
  await payments.run(work)
}

const PAY: Readonly<Record<PaymentWay, (product: PaymentProduct, orders: OpenOrders) => unknown>> = {
  'wechat-pay': (product, orders) => covered(payWithWeChat(product, orders)),
  alipay: (product, orders) => covered(payWithAlipay(product, orders)),
  stripe: () => showErrorMessage('暂时不支持此购买！'),
}

/**
 * Money may have gone out for an order that the server does not call paid yet: the payment app said so, or it said
 * nothing, perhaps because the application had ended meanwhile, and the server may still be about to hear of it.
 */
function mayPayTwice({ list }: OpenOrders): boolean {
  return list.some(order => order.isLikelyPaid || isFresh(order))
}

function isFresh({ madeAt }: OpenOrder): boolean {
  return device().clock.now() - madeAt < HOUR
}

function wantsToPayAgain(): Promise<boolean> {
  return ChartDialogs.confirm('上一笔支付还在处理中，确定要再次支付吗？', {
    content: '如果上一笔已经付款，再次支付会重复扣款。',
    confirmText: '再次支付',
  })
}

/** Ends the wait for WeChat's answer, which counts for the latest order alone. */
let stopWaiting = (): void => undefined

/** Completes when WeChat has taken the order. The user may come back from there without an answer. */
async function payWithWeChat(product: PaymentProduct, orders: OpenOrders): Promise<void> {
  const { wechat } = device()
  if (!(await wechat.isInstalled())) throw new LanguageText('install-wechat-first')
  const created = await AiApi.createWechatPayment(product.id, 'app')
  const order = weChatOrder(created)
  if (!orders.isUserSignedIn) return
  const { paymentId } = created
  await orders.add({ paymentId, way: 'wechat-pay' })
  stopWaiting()
  const unsubscribe = wechat.subscribe(answer => {
    if (answer.kind !== 'payment') return
    unsubscribe()
    void takeAnswer(answer, paymentId, orders)
  })
  stopWaiting = unsubscribe
  if (await wechat.pay(order)) return
  unsubscribe()
  await orders.strikeOff(paymentId)
  throw new RequestError('支付失败')
}

function weChatOrder(created: WechatPaymentCreatedResponse): WeChatOrder {
  const { appId, partnerId, prepayId, package: packageValue, noncestr: nonceStr, timestamp, sign } = created
  if (
    !appId ||
    !partnerId ||
    !prepayId ||
    !packageValue ||
    !nonceStr ||
    !sign ||
    !/^\d+$/.test(timestamp ?? '')
  )
    throw new RequestError('服务器返回的微信支付订单不完整')
  return { appId, partnerId, prepayId, packageValue, nonceStr, timeStamp: Number(timestamp), sign }
}

async function takeAnswer(
  { errCode, message }: Extract<WeChatAnswer, { kind: 'payment' }>,
  paymentId: string,
  orders: OpenOrders,
): Promise<void> {
  // It names no order. Which of several it means, the server alone can tell.
  const meant = orders.list
    .filter(order => order.way === 'wechat-pay' && !order.isLikelyPaid && isFresh(order))
    .map(order => order.paymentId)
  const isClear = meant.length < 2
  if (errCode !== 0) {
    if (isClear) await orders.strikeOff(paymentId)
    showErrorMessage(message || '支付失败')
  } else if (!isClear) await awaitCredits(meant, orders)
  else if (await orders.markLikelyPaid(paymentId, null)) await awaitCredits([paymentId], orders)
}

interface AlipayOutcome {
  readonly message: string
  /** The order is over; else it may still be paid. */
  readonly isOver?: boolean
  readonly isLikelyPaid?: boolean
}

/** An answer that nobody knows may hide a payment: the order stays open. */
const UNKNOWN: AlipayOutcome = { message: '支付失败' }

/** By Alipay's "resultStatus". */
const ALIPAY_OUTCOMES: Readonly<Partial<Record<string, AlipayOutcome>>> = {
  4000: { message: '支付失败', isOver: true },
  8000: { message: IN_PROCESS, isLikelyPaid: true },
  6004: { message: IN_PROCESS, isLikelyPaid: true },
  5000: { message: '重复请求' },
  6001: { message: '支付已取消', isOver: true },
  6002: { message: '网络连接出错' },
}

async function payWithAlipay(product: PaymentProduct, orders: OpenOrders): Promise<void> {
  const { alipay } = device()
  if (!(await alipay.isInstalled())) return showErrorMessage('请先安装支付宝')
  const { paymentId, params, sandbox } = await AiApi.createOtherPay(product.id, 'app')
  if (!orders.isUserSignedIn) return
  await orders.add({ paymentId, way: 'alipay' })
  const answered = alipay
    .pay(params, sandbox ? 'sandbox' : 'online')
    .then(result => takeAlipayResult(result, paymentId, orders))
    .catch(showError)
  await Promise.race([answered, returnWithoutAnswer()])
}

/** The user is back for a while, and the payment app has not said a word: they may go on. */
function returnWithoutAnswer(): Promise<void> {
  return new Promise(resolve => {
    const look = () => {
      if (document.visibilityState !== 'visible') return
      document.removeEventListener('visibilitychange', look)
      setTimeout(resolve, PATIENCE)
    }
    document.addEventListener('visibilitychange', look)
  })
}

async function takeAlipayResult(
  result: Readonly<Record<string, string>>,
  paymentId: string,
  orders: OpenOrders,
): Promise<void> {
  if (result.resultStatus === '9000') return confirmPayment(paymentId, result, orders)
  const { message, isOver, isLikelyPaid } = ALIPAY_OUTCOMES[result.resultStatus ?? ''] ?? UNKNOWN
  // Whoever reads that it is over may order again at once.
  if (isOver) await orders.strikeOff(paymentId)
  if (isLikelyPaid && (await orders.markLikelyPaid(paymentId, null))) void orders.follow([paymentId])
  showErrorMessage(message)
}

/** Gives the server what Alipay said. Whatever becomes of that, the user has paid. */
async function confirmPayment(
  paymentId: string,
  result: Readonly<Record<string, string>>,
  orders: OpenOrders,
): Promise<void> {
  if (!(await orders.markLikelyPaid(paymentId, result)) || !orders.isUserSignedIn) return
  try {
    await AiApi.otherPayClientConfirm(result)
  } catch (error) {
    if (!mayHaveBeenCarriedOut(error)) {
      showError(error)
      return void orders.follow([paymentId])
    }
    showErrorMessage(IN_PROCESS)
  }
  await awaitCredits([paymentId], orders)
}

/** One of these orders has been paid. */
async function awaitCredits(paymentIds: readonly string[], orders: OpenOrders): Promise<void> {
  await inTime(orders.ask())
  // Another page may have asked at the same time, and told the user.
  if (!orders.isAwaiting(paymentIds)) return
  showErrorMessage(IN_PROCESS)
  void orders.follow(paymentIds)
}
