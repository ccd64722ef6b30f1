/** The one part of buying credits that concerns every start: payments whose end the application has not seen. */
import { logger } from '../base'
import { keptFor } from '../local'
import { AiApi } from '../servers'

/** From the start on, and whenever the application comes back to the front: a payment app may have given no answer. */
export function watchPayments(): void {
  void askAboutPayments()
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') void askAboutPayments()
  })
}

/** After a start or a sign-in: asks what has become of them. Without any, no code is loaded for it. */
export async function askAboutPayments(): Promise<void> {
  try {
    const userId = AiApi.storedUserId()
    if (userId === null || keptFor(userId, 'open-orders') === undefined) return
    const { OpenOrders } = await import('./credits')
    await OpenOrders.current()?.ask()
  } catch (error) {
    logger.warn('The payments will be asked about later', error)
  }
}
