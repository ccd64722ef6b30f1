/**
 * A user leaves this device: signs out, deletes the account, or another one signs in. The account announces it here,
 * below all features, and whoever holds something of a user listens.
 */
import { allEnded } from '../base'

export interface LeavingUser {
  /** The number at the AI server, under which "system.db" keeps chats and drawings. Not every account has one. */
  readonly id: number | undefined
  /** Nobody will come back for what a sign-out would keep. */
  readonly isAccountDeleted: boolean
}

type Forget = (user: LeavingUser) => unknown

const listeners = new Set<Forget>()

/**
 * Calls `forget` for each user who leaves, until the returned function is called. The next user is let in when it has
 * completed; should it fail, its error is told, and the others forget all the same.
 */
export function whenUserLeaves(forget: Forget): () => void {
  listeners.add(forget)
  return () => listeners.delete(forget)
}

/** For the account alone. */
export async function announceLeavingUser(user: LeavingUser): Promise<void> {
  await allEnded([...listeners].map(async forget => forget(user)))
}
