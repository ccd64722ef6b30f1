/** The one part of buying credits that concerns every start: payments that were under way when the application ended. */
import { logger } from '../base'
import { APIServer } from '../servers'
import { keptFor } from './kept-settings'

/** After a start or a sign-in: asks what has become of them. Without any, no code is loaded for it. */
export async function askAboutPayments(): Promise<void> {
  try {
    const userId = APIServer.storedUserId()
    if (userId === null || keptFor(userId, 'open-orders') === undefined) return
    const { OpenOrders } = await import('./credits')
    await OpenOrders.current()?.ask()
  } catch (error) {
    logger.warn('The payments will be asked about later', error)
  }
}
