/** Keeps the promise that was made for notes saved without a network: they are sent as soon as it is back. */
import { SECOND } from '../base'
import { device } from '../platform'
import { DbNoteProvider } from './db-note-provider'

/** The first requests over a new connection often fail. Each attempt waits so long after the one before. */
const WAITS = [0, 3 * SECOND, 15 * SECOND]

export function syncWhenOnline(): () => void {
  return device().connectivity.subscribe(isOnline => {
    if (isOnline) void sync()
  })
}

async function sync(): Promise<void> {
  for (const wait of WAITS) {
    await new Promise(resolve => setTimeout(resolve, wait))
    if (!device().connectivity.isOnline() || (await DbNoteProvider.instance.syncNow())) return
  }
}
