/** Which of the server's channels serves a model. */
import type { AdminChannel, AdminModelProvider } from '../../servers'

/** A provider names a channel by its id or, without one, a kind of channel by its name. An id of 0 counts as none. */
export function channelOf(
  { id, name }: AdminModelProvider,
  channels: readonly AdminChannel[],
): AdminChannel | undefined {
  return channels.find(channel => (id ? channel.id === id : !channel.id && channel.type === name))
}
