/** The form of a channel, over the entry as the server has it. What was not touched goes back as it came. */
import { type AdminChannel, type AdminChannelAddReq, AdminChannelMeta } from '../../servers'

export interface ChannelFields {
  readonly name: string
  readonly type: string
  readonly server: string
  readonly secret: string
  readonly usingProxy: boolean
  readonly openaiAzure: boolean
  readonly openaiAzureApiVersion: string
}

export interface ChannelDraft {
  readonly stored: AdminChannel | undefined
  readonly changes: Partial<ChannelFields>
}

export function shown({ stored, changes }: ChannelDraft): ChannelFields {
  return {
    name: stored?.name ?? '',
    type: stored?.type ?? '',
    server: stored?.server ?? '',
    secret: stored?.secret ?? '',
    usingProxy: stored?.meta?.usingProxy ?? false,
    openaiAzure: stored?.meta?.openaiAzure ?? false,
    openaiAzureApiVersion: stored?.meta?.openaiAzureApiVersion ?? '',
    ...changes,
  }
}

export function faultOf(draft: ChannelDraft): string | undefined {
  const { name, type, server } = shown(draft)
  if (name.trim() === '') return 'Please enter a channel name'
  if (type === '') return 'Please select channel type'
  if (server === '') return 'Please enter the server address'
  return /^https?:\/\/[^\s/]/.test(server) ? undefined : 'The server address format is incorrect'
}

export function requestOf(draft: ChannelDraft): AdminChannelAddReq {
  const { stored, changes } = draft
  const { name, type, server, secret, ...options } = shown(draft)
  const meta = stored && (stored.meta ?? AdminChannelMeta.fromJson({}))
  const changed = Object.fromEntries(Object.entries(changes).filter(([key]) => key in options))
  return {
    name,
    type,
    server,
    secret: changes.secret ?? (stored ? stored.secret : secret),
    meta: meta ? { ...meta, ...changed } : options,
  }
}
