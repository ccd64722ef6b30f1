/** What the administrators' console reads from the AI server and sends to it. */
import { field, type RecordOf, recordType } from '../../base'

export const AdminChannelMeta = recordType('AdminChannelMeta', {
  usingProxy: field.truth('using_proxy', null),
  openaiAzure: field.truth('openai_azure', null),
  /** A date such as "2023-05-15". */
  openaiAzureApiVersion: field.text('openai_azure_api_version', null),
})
export type AdminChannelMeta = RecordOf<typeof AdminChannelMeta>

/** A connection of the AI server to a provider of models. */
export const AdminChannel = recordType('AdminChannel', {
  /** None for a kind of channel that stands in the list of providers. */
  id: field.integer('id', null),
  name: field.text('name'),
  type: field.text('type'),
  server: field.text('server', null),
  secret: field.text('secret', null),
  meta: field.record('meta', AdminChannelMeta, null),
})
export type AdminChannel = RecordOf<typeof AdminChannel>

export const AdminChannelType = recordType('AdminChannelType', {
  name: field.text('name'),
  display: field.text('display', null),
  /** Administrators may make channels of this kind. */
  dynamic: field.truth('dynamic', false),
})
export type AdminChannelType = RecordOf<typeof AdminChannelType>

/** The same for a new channel and for a changed one. */
export const AdminChannelAddReq = recordType('AdminChannelAddReq', {
  name: field.text('name'),
  type: field.text('type'),
  server: field.text('server', null),
  secret: field.text('secret', null),
  meta: field.record('meta', AdminChannelMeta),
})
export type AdminChannelAddReq = RecordOf<typeof AdminChannelAddReq>
export type AdminChannelUpdateReq = AdminChannelAddReq

export const AdminModelMeta = recordType('AdminModelMeta', {
  vision: field.truth('vision', false),
  /** Not to be offered in Chinese Mainland. */
  restricted: field.truth('restricted', false),
  /** In tokens, without the answer. */
  maxContext: field.integer('max_context', null),
  /** Credits for 1,000 tokens. */
  inputPrice: field.integer('input_price', 0),
  outputPrice: field.integer('output_price', 0),
  perReqPrice: field.integer('per_req_price', 0),
  prompt: field.text('prompt', null),
  tag: field.text('tag', null),
  tagTextColor: field.text('tag_text_color', null),
  tagBgColor: field.text('tag_bg_color', null),
  isNew: field.truth('is_new', false),
  isRecommend: field.truth('is_recommend', false),
  category: field.text('category', null),
  search: field.truth('search', false),
  reasoning: field.truth('reasoning', false),
})
export type AdminModelMeta = RecordOf<typeof AdminModelMeta>

/** A channel by its id, or a kind of channel by its name. */
export const AdminModelProvider = recordType('AdminModelProvider', {
  id: field.integer('id', null),
  name: field.text('name', null),
  /** How this channel calls the model. */
  modelRewrite: field.text('model_rewrite', null),
})
export type AdminModelProvider = RecordOf<typeof AdminModelProvider>

const described = {
  name: field.text('name'),
  shortName: field.text('short_name', null),
  description: field.text('description', null),
  avatarUrl: field.text('avatar_url', null),
  /** 1 enabled, 2 disabled. */
  status: field.integer('status'),
}
const providers = field.list('providers', AdminModelProvider, [])

export const AdminModel = recordType('AdminModel', {
  modelId: field.text('model_id'),
  ...described,
  meta: field.record('meta', AdminModelMeta, null),
  providers,
})
export type AdminModel = RecordOf<typeof AdminModel>

export const AdminModelUpdateReq = recordType('AdminModelUpdateReq', {
  ...described,
  meta: field.record('meta', AdminModelMeta),
  providers,
})
export type AdminModelUpdateReq = RecordOf<typeof AdminModelUpdateReq>

export const AdminModelAddReq = recordType('AdminModelAddReq', {
  modelId: field.text('model_id'),
  ...described,
  meta: field.record('meta', AdminModelMeta),
  providers,
})
export type AdminModelAddReq = RecordOf<typeof AdminModelAddReq>

export const AdminUser = recordType('AdminUser', {
  id: field.integer('id'),
  email: field.text('email', null),
  phone: field.text('phone', null),
  realname: field.text('realname', null),
  avatar: field.text('avatar', null),
  /** Of a bound WeChat account. */
  unionId: field.text('union_id', null),
  /** Of a bound Apple account. */
  appleUid: field.text('apple_uid', null),
  inviteBy: field.integer('invite_by', null),
  inviteCode: field.text('invite_code', null),
  userType: field.text('user_type', null),
  preferSigninMethod: field.text('prefer_signin_method', null),
  createdAt: field.instant('CreatedAt', null),
  status: field.text('status', null),
})
export type AdminUser = RecordOf<typeof AdminUser>

export function displayName(user: Pick<AdminUser, 'realname' | 'email' | 'phone'>): string {
  return user.realname || user.email || user.phone || '-'
}

export const AdminPaymentHistory = recordType('AdminPaymentHistory', {
  id: field.integer('id'),
  userId: field.integer('user_id'),
  paymentId: field.text('payment_id'),
  quantity: field.integer('quantity'),
  /** In yuan. */
  retailPrice: field.integer('retail_price'),
  /** "production", or the name of a trial environment. */
  environment: field.text('environment'),
  purchaseAt: field.instant('purchase_at'),
  source: field.text('source', null),
})
export type AdminPaymentHistory = RecordOf<typeof AdminPaymentHistory>

/** The orders of one day. */
export const OrderStatisticsData = recordType('OrderStatisticsData', {
  /** "2024-05-01", as the server's calendar has it; "1970-01-01" when it names no day. */
  day: field.readBy(
    field.text('day', ''),
    reader => /^\d{4}-\d{2}-\d{2}/.exec(String(reader.raw('day') ?? ''))?.[0] ?? '1970-01-01',
  ),
  orderCount: field.integer('order_count', 0),
  totalAmount: field.number('total_amount', 0),
})
export type OrderStatisticsData = RecordOf<typeof OrderStatisticsData>
