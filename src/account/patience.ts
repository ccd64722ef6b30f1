/** How long the user waits for somebody who may never answer. */
import { SECOND } from '../base'

export const PATIENCE = 5 * SECOND

/** Gives nothing when the answer takes too long; it still does its work when it comes. */
export function inTime<T>(answer: Promise<T>): Promise<T | undefined> {
  const tooLate = new Promise<undefined>(resolve => setTimeout(resolve, PATIENCE))
  return Promise.race([answer, tooLate])
}
