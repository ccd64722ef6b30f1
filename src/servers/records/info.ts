/** What the AI server publishes for everybody: its switches, versions, articles, notifications and pictures. */
import { field, type RecordOf, recordType } from '../../base'
import { HomeModelV2 } from './models'

/** The features that the server offers. An empty manifest gives the defaults of a start without a server. */
export const Capabilities = recordType('Capabilities', {
  wechatSigninEnabled: field.truth('wechat_signin_enabled', false),
  applePayEnabled: field.truth('apple_pay_enabled', false),
  stripeEnabled: field.truth('stripe_enabled', false),
  wechatPayEnabled: field.truth('wechat_pay_enabled', false),
  otherPayEnabled: field.truth('other_pay_enabled', false),
  translateEnabled: field.truth('translate_enabled', false),
  mailEnabled: field.truth('mail_enabled', false),
  openaiEnabled: field.truth('openai_enabled', false),
  /** The server's own values of these two are not taken over. */
  homeModels: field.readBy(field.list('home_models', HomeModelV2), () => []),
  homeRoute: field.readBy(field.text('home_route'), () => '/'),
  showHomeModelDescription: field.truth('show_home_model_description', true),
  supportWebsocket: field.truth('support_websocket', false),
  supportApiKeys: field.truth('support_api_keys', false),
  disableGallery: field.truth('disable_gallery', false),
  disableCreationIsland: field.truth('disable_creation_island', false),
  disableDigitalHuman: field.truth('disable_digital_human', false),
  disableChat: field.truth('disable_chat', false),
  serviceStatusPage: field.text('service_status_page', ''),
  enableVoiceToText: field.truth('enable_voice_to_text', false),
  enableTextToVoice: field.truth('enable_text_to_voice', false),
  aiBuyUrl: field.text('ai_buy_url', ''),
})
export type Capabilities = RecordOf<typeof Capabilities>

export const VersionCheckResp = recordType('VersionCheckResp', {
  hasUpdate: field.truth('has_update', false),
  serverVersion: field.text('server_version'),
  forceUpdate: field.truth('force_update', false),
  url: field.text('url'),
  message: field.text('message'),
})
export type VersionCheckResp = RecordOf<typeof VersionCheckResp>

export const ShareInfo = recordType('ShareInfo', {
  qrCode: field.text('qr_code'),
  message: field.text('message'),
  inviteCode: field.text('invite_code', null),
})
export type ShareInfo = RecordOf<typeof ShareInfo>

export const Article = recordType('Article', {
  id: field.integer('id'),
  title: field.text('title'),
  /** Markdown. */
  content: field.text('content'),
  author: field.text('author', null),
  type: field.text('type', null),
  createdAt: field.instant('created_at', null),
})
export type Article = RecordOf<typeof Article>

export const BackgroundImage = recordType('BackgroundImage', {
  url: field.text('url'),
  preview: field.text('preview'),
})
export type BackgroundImage = RecordOf<typeof BackgroundImage>

export const NotifyMessage = recordType('NotifyMessage', {
  id: field.integer('id'),
  /** The article that it opens. */
  articleId: field.readBy(
    field.integer('article_id'),
    reader => reader.integer('article_id', null) ?? reader.integer('id'),
  ),
  title: field.text('title'),
  content: field.text('content'),
  type: field.text('type', null),
  createdAt: field.instant('created_at', null),
})
export type NotifyMessage = RecordOf<typeof NotifyMessage>

/** What a tap on a banner opens. */
export type PromotionEventClickButtonType = 'none' | 'url' | 'in_app_route'

const clickButtonType = field.kind<PromotionEventClickButtonType>((reader, key) => {
  const type = reader.raw(key)
  return type === 'url' || type === 'in_app_route' ? type : 'none'
})

/** A promotion banner. */
export const PromotionEvent = recordType('PromotionEvent', {
  title: field.text('title', null),
  content: field.text('content'),
  clickButtonType: clickButtonType('click_button_type'),
  /** A web address or a route. */
  clickValue: field.text('click_value', null),
  clickButtonColor: field.text('click_button_color', null),
  backgroundImage: field.text('background_image', null),
  textColor: field.text('text_color', null),
  closeable: field.truth('closeable', false),
  maxCloseDurationInDays: field.integer('max_close_duration_in_days', null),
})
export type PromotionEvent = RecordOf<typeof PromotionEvent>

/** The grant for an upload to the object storage. */
export const UploadInitResponse = recordType('UploadInitResponse', {
  bucket: field.text('bucket'),
  key: field.text('key'),
  token: field.text('token'),
  /** Where everyone can read what has been uploaded. */
  url: field.text('url'),
  /** The server has this file already. */
  uploaded: field.truth('uploaded', false),
})
export type UploadInitResponse = RecordOf<typeof UploadInitResponse>
