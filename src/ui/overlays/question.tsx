/** What the yes-or-no questions of both halves have in common: how they are asked, and what counts as an answer. */
import type { ReactNode } from 'react'
import { aiServer } from '../../servers'
import { openModalBottomSheet, type SheetOptions } from './sheet'

export interface QuestionOptions extends Pick<SheetOptions, 'signal' | 'disableEvent'> {
  /** What it means when the question goes away without an answer: no, unless this says yes. */
  readonly whenPutAway?: boolean
}

/** Asks in a sheet. An answer counts for the user who was asked: what is deleted then would be another's. */
export async function askInSheet(
  question: (answer: (isConfirmed: boolean) => void) => ReactNode,
  { whenPutAway = false, ...options }: QuestionOptions = {},
): Promise<boolean> {
  const { apiToken } = aiServer
  const answer = await openModalBottomSheet<boolean>(question, { ...options, heightFactor: 'content' })
  return apiToken === aiServer.apiToken ? (answer ?? whenPutAway) : whenPutAway
}
