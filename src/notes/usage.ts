/** Tells the notes server which parts of the application are used, without ever waiting for it. */
import { logger, randomId } from '../base'
import { preferences } from '../local'
import { NotesApi } from './notes-api'

/** 1 the casting home was opened; 2 a Liu Ren, 3 a Qi Men, 4 a Bazi or Zi Wei, 9 a Liu Yao chart was cast. */
export function reportUsage(eventId: number): void {
  NotesApi.reportEvent(deviceId(), eventId).catch(error =>
    logger.warn('The use could not be reported', error),
  )
}

/** Made once, and the same from then on. */
function deviceId(): string {
  const stored = preferences().getString('DeviceId')
  if (stored) return stored
  const made = randomId()
  preferences().set('DeviceId', made)
  return made
}
