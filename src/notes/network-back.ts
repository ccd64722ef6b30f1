/** Keeps the promise that was made for notes saved without a network: they are sent as soon as it is back. */
import { MINUTE, SECOND } from '../base'
import { device } from '../platform'
import { DbNoteProvider } from './db-note-provider'

/** The first requests over a new connection often fail. Each attempt waits so long after the one before. */
const WAITS = [0, 3 * SECOND, 15 * SECOND]

export function syncWhenOnline(): void {
  device().connectivity.subscribe(isOnline => {
    if (isOnline) void sync()
  })
  // Of a network that was only weak, or a server that was down, nobody tells when it is back.
  setInterval(() => void sendWaiting(), MINUTE)
}

async function sync(): Promise<void> {
  for (const wait of WAITS) {
    await new Promise(resolve => setTimeout(resolve, wait))
    if (!device().connectivity.isOnline() || (await DbNoteProvider.instance.syncNow())) return
  }
}

async function sendWaiting(): Promise<void> {
  if (!device().connectivity.isOnline() || (await DbNoteProvider.instance.countWaiting()) === 0) return
  await DbNoteProvider.instance.syncAll()
}
