/** What has become of an order. */
import type { CreativeItemInServer } from '../../servers'

export type CreationState = 'done' | 'failed' | 'running'

export function stateOf({ status, answer }: Pick<CreativeItemInServer, 'status' | 'answer'>): CreationState {
  if (status === 3) return 'done'
  // An answer before the end is the text of an error.
  return status === 4 || (status !== null && status <= 2 && answer) ? 'failed' : 'running'
}
