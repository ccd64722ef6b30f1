/** The one place where screens ask what the running system may do. Every answer is taken afresh. */
import type { SettingRepository } from '../local'
import { device } from '../platform'
import { usesOwnService } from './ai/own-service'
import type { Capabilities } from './records/info'

let sources: { readonly setting: SettingRepository; readonly capabilities: Capabilities } | undefined

function setting(): SettingRepository {
  return ready().setting
}

function capabilities(): Capabilities {
  return ready().capabilities
}

function ready() {
  if (!sources) throw new Error('Ability.init() has not been called.')
  return sources
}

export const Ability = {
  /** Called at start, with what holds until the server has said what it offers. */
  init(setting: SettingRepository, capabilities: Capabilities): void {
    sources = { setting, capabilities }
  },

  /** Called when the server has said it. */
  take(capabilities: Capabilities): void {
    sources = { ...ready(), capabilities }
  },

  isUserLogon: () => setting().stringDefault('api-token', '') !== '',
  enableLocalOpenAI: () => usesOwnService(setting()),
  usingLocalOpenAIModel: (model: string) => Ability.enableLocalOpenAI() && /^(openai:|gpt-)/.test(model),
  /** "light" and "dark" force that theme; any other text follows the device. Waits for AI pages with a theme of their own. */
  themeMode: () => setting().stringDefault('dark-mode', 'system'),

  enablePayment: () => Ability.enableApplePay() || Ability.enableOtherPay() || Ability.enableStripe(),
  enableApplePay: () => capabilities().applePayEnabled,
  enableOtherPay: () => capabilities().otherPayEnabled,
  enableWechatPay: () => capabilities().wechatPayEnabled,
  enableStripe: () => capabilities().stripeEnabled,
  enableWechatSignin: () => capabilities().wechatSigninEnabled && runsOn('ios', 'android'),
  /** Waits for sign-in with Apple. */
  enableAppleSignin: () => Ability.enableApplePay() && runsOn('ios', 'android', 'macos'),

  homeModels: () => capabilities().homeModels,
  showHomeModelDescription: () => capabilities().showHomeModelDescription,
  enableVoiceToText: () => capabilities().enableVoiceToText,
  supportVoiceChat: () => Ability.enableVoiceToText(),
  supportWebSocket: () => capabilities().supportWebsocket,
  enableCreationIsland: () => !capabilities().disableCreationIsland,
}

function runsOn(...systems: readonly string[]): boolean {
  return systems.includes(device().operatingSystem)
}
