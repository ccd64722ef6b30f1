/**
 * What an error says to the user, and what the user can do about it. The texts are few and come with the first screen,
 * which does without the tables of all texts.
 */
import { type ErrorAction, LanguageText } from '../../servers'
import type { Link } from '../pages/links'

/** The texts of every `LanguageText`, and of the buttons that lead on. */
export const ERROR_TEXTS = {
  'quota-exceeded': '积分数量不足，请先购买',
  'internal-server-error': '服务器故障，请稍后再试',
  'bad-gateway': '抱歉，我们的服务器目前无法处理您的请求。我们正在努力解决问题，请您稍后重试',
  'model-not-valid': '当前模型暂未开放',
  'sign-in-required': '您尚未登录，请先登录',
  'account-need-re-signin': '账号异常，请重新登录',
  'openai-auth-failed': '您启用了自定义 OpenAI 服务，请检查 API Key 是否正确',
  'character-gone': '该角色已删除，无法继续对话',
  'model-not-found': '当前模型尚未开通，暂时无法使用',
  'too-many-requests': '操作过于频繁，请稍后再试',
  'too-many-requests-or-payment-required':
    '操作过于频繁（如果您使用了自定义的 OpenAI Keys，请登录 https://platform.openai.com 检查账户余额是否充足）',
  'sign-in-failed': '登录失败',
  'install-wechat-first': '请先安装微信后再使用该功能',
  'need-signin-to-use': '该功能需要登录账号后使用',
  buy: '购买',
  'signin-now': '立即登录',
  're-sign-in': '重新登录',
} as const

type ErrorKey = keyof typeof ERROR_TEXTS

declare module '../../servers/errors' {
  interface TextKeys extends Record<ErrorKey, true> {}
}

let present: Readonly<Record<ErrorKey, string>> = ERROR_TEXTS

/** Takes the texts of another language from here on. */
export function chooseErrorTexts(texts: Readonly<Record<ErrorKey, string>>): void {
  present = texts
}

/** What an error says to the user, whatever was thrown. */
export function errorText(error: unknown): string {
  if (error instanceof LanguageText) return present[error.key]
  if (isMissingCode(error)) return '页面加载失败，请检查网络后重试，或重新打开应用'
  if (error instanceof Error) return error.message || error.name
  return String(error)
}

/** How browsers and the loader of style sheets say it. */
const MISSING_CODE = /dynamically imported module|Importing a module script|Unable to preload CSS/

/** A file of the application did not come. It is asked for again when it is needed again. */
export const isMissingCode = (error: unknown): boolean =>
  error instanceof Error && MISSING_CODE.test(error.message)

/** Leads the user to where an error can be put right. */
export interface WayOn {
  /** Asked in place of the error's text. */
  readonly question?: string
  readonly confirm: string
  readonly path: Link
}

/** Where the user can put an error right, or what has caused it, when there is such a place. */
export function wayOn(error: unknown): WayOn | undefined {
  if (error instanceof LanguageText && error.action) return WAYS_ON[error.action]()
  return error instanceof Error && error.cause ? wayOn(error.cause) : undefined
}

const WAYS_ON: Readonly<Record<ErrorAction, () => WayOn>> = {
  payment: () => ({ confirm: present.buy, path: '/payment' }),
  're-signin': () => ({ confirm: present['re-sign-in'], path: '/login' }),
  'sign-in': () => ({
    question: present['need-signin-to-use'],
    confirm: present['signin-now'],
    path: '/login',
  }),
}
