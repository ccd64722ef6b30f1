/** Connects the clients of both servers, and the switches that depend on them, at the start of the application. */
import { logger } from '../base'
import type { SettingRepository } from '../local'
import { Ability } from './ability'
import { capabilities } from './ai/info'
import { Capabilities } from './records/info'
import { aiServer, notesServer } from './server-client'

/** Holds until the server has said what it offers. */
const WITHOUT_SERVER = {
  apple_pay_enabled: true,
  other_pay_enabled: true,
  translate_enabled: true,
  mail_enabled: true,
  openai_enabled: true,
}

/** Takes addresses, user and language from configuration and settings. Asks no server for anything. */
export function connectServers(settings: SettingRepository): void {
  notesServer.init(settings)
  aiServer.init(settings)
  Ability.init(settings, Capabilities.fromJson(WITHOUT_SERVER))
}

/** Connects them, and completes when the AI server has said what it offers, or cannot be reached. */
export async function startServers(settings: SettingRepository): Promise<void> {
  connectServers(settings)
  await refreshCapabilities()
}

/** Without an answer, what the server offered before still counts. */
export async function refreshCapabilities(): Promise<void> {
  try {
    Ability.take(await capabilities({ cache: false }))
  } catch (error) {
    logger.error('Failed to get the client capability manifest', error)
  }
}
