/** Copying texts to the clipboard. */
import { logger } from '../../base'
import { device } from '../../platform'
import { showSuccessMessage } from '../overlays/toast'

/** Copies a text and says so; a clipboard that is not to be had is passed over. */
export async function copyText(text: string, message: string): Promise<void> {
  try {
    await device().clipboard.writeText(text)
    showSuccessMessage(message)
  } catch (error) {
    logger.warn('The clipboard was not to be had', error)
  }
}
