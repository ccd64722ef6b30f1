/**
 * The road of an order: its price, the user's word, the upload of its picture, the order itself, the page that waits for
 * the result. Each order costs credits, so none is ever sent twice.
 */
import { type JsonRecord, MINUTE } from '../../base'
import { AiApi, ImageUploader, mayHaveBeenCarriedOut, RequestError } from '../../servers'
import {
  covered,
  navigator,
  openConfirmDialog,
  showAlert,
  showError,
  showLoading,
  showSuccessMessage,
  text,
} from '../../ui'
import { MY_CREATIONS } from '../my-creations'
import type { ReferencePicture } from '../pickers/reference-picture'
import { DrawResultPage } from '../result/draw-result-page'

/** What the server is sent. A value that is null goes out as an empty text. */
export type OrderFields = Readonly<Record<string, string | number | boolean | null>>

export interface Order {
  readonly fields: OrderFields
  /** Joins the fields as "image" when it has an address that the server can read. */
  readonly picture?: ReferencePicture | undefined
  /** Gives the id of the task. */
  readonly send: (fields: OrderFields) => Promise<string>
  /** How long such an order usually takes. */
  readonly waitSeconds: number
}

const THINKING = '思考中，请稍候...'

/** Completes as soon as the result's page stands there. */
export async function placeOrder({ fields, picture, send, waitSeconds }: Order): Promise<void> {
  const sent = picture ? { ...fields, image: await addressOf(picture) } : fields
  const taskId = await covered(send(sent).catch(failedOrder), THINKING)
  void navigator.pushPage(
    <DrawResultPage taskId={taskId} fields={sent as JsonRecord} waitSeconds={waitSeconds} />,
  )
}

/** Tells the user the price first. Without enough credits, or when the user declines, nothing is sent. */
export async function placePricedOrder(order: Omit<Order, 'waitSeconds'>): Promise<void> {
  const { fields, picture } = order
  // The price does not depend on which picture it is: it is uploaded only when the user wants to go on.
  const priced = picture ? { ...fields, image: `https://${picture.name}` } : fields
  const { enough, cost, waitDuration } = await covered(
    AiApi.creativeIslandCompletionsEvaluateV2(priced),
    THINKING,
  )
  if (!enough) return offerCredits()
  if (cost > 0 && !(await openConfirmDialog(`本次请求预计消耗 ${cost} 个积分，是否继续操作？`))) return
  await placeOrder({ ...order, waitSeconds: waitDuration ?? 60 })
}

async function offerCredits(): Promise<void> {
  const isWanted = await showAlert({
    type: 'warning',
    text: text('quota-exceeded'),
    confirmText: '立即购买',
    withCancel: true,
  })
  if (isWanted) void navigator.push('/payment')
}

/** The user went back while the picture was on its way. Nothing has been ordered. */
class StoppedUpload extends Error {
  override readonly name = 'StoppedUpload'
}

/** An upload that gets no further ends by itself. */
const LONGEST_UPLOAD = 10 * MINUTE

async function addressOf({ address, file }: ReferencePicture): Promise<string> {
  if (!file) return address
  const stopper = new AbortController()
  const { signal } = stopper
  const stopped = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(new StoppedUpload()))
  })
  const release = navigator.addGuard(navigator.top.id, () => {
    stopper.abort()
    return false
  })
  const uncover = showLoading(text('image-uploading'), LONGEST_UPLOAD, { canStop: true })
  try {
    return (await Promise.race([ImageUploader.upload(file, { signal }), stopped])).url
  } finally {
    uncover()
    release()
  }
}

/** The server may be drawing, although its answer did not arrive. */
class LostOrder extends Error {
  override readonly name = 'LostOrder'
}

function failedOrder(error: unknown): never {
  // An error of the server itself comes with its own words.
  const said =
    error instanceof RequestError && error.status === 500 ? error.message : '没有收到服务器的答复。'
  throw mayHaveBeenCarriedOut(error) ? new LostOrder(said, { cause: error }) : error
}

export function tellFailedOrder(error: unknown): void {
  if (error instanceof StoppedUpload) showSuccessMessage('已停止上传，没有提交订单')
  else if (error instanceof LostOrder) void tellLostOrder(error)
  else showError(error)
}

async function tellLostOrder({ message }: LostOrder): Promise<void> {
  const wantsToLook = await showAlert({
    type: 'warning',
    text: `${message}\n订单可能已经受理并扣除积分。请先到「我的创作」查看结果，不要重复提交。`,
    confirmText: '我的创作',
    withCancel: true,
  })
  if (wantsToLook) void navigator.push(MY_CREATIONS)
}
