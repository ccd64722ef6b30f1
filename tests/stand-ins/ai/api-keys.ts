/** The keys with which a user's own programs call the AI server. */
import type { AiServer } from '../ai-server'
import { Answer } from '../stand-in'

interface ApiKey {
  readonly id: number
  readonly user_id: number
  readonly name: string
  readonly token: string
  readonly status: number
  readonly created_at: string
}

export function addRoutes(server: AiServer): void {
  const keys = server.kept<ApiKey[]>('api-keys', [])
  // The id comes from the path as text, hence Number. The user must match too, so another user's
  // key gives -1 just as an unknown id does.
  const find = (userId: number, id: string) =>
    keys.findIndex(key => key.user_id === userId && key.id === Number(id))

  server.onUser('GET', '/v1/api-keys', ({ id }) => ({ data: keys.filter(key => key.user_id === id) }))
  server.onUser('GET', '/v1/api-keys/:id', (account, { params }) => {
    // An index of -1 reads undefined, which leads to the 404.
    const data = keys[find(account.id, params.id)]
    return data ? { data } : new Answer(404, { error: 'key not found' })
  })
  server.onUser('POST', '/v1/api-keys', (account, { body }) => {
    // The 0 is there for an empty list, whose maximum would be -Infinity: the first key gets id 1.
    const id = 1 + Math.max(0, ...keys.map(key => key.id))
    const { name } = body as { name: string }
    const token = `sk-${id}-${account.id}`
    const created_at = new Date().toISOString()
    keys.push({ id, user_id: account.id, name, token, status: 1, created_at })
    return { key: token }
  })
  server.onUser('DELETE', '/v1/api-keys/:id', (account, { params }) => {
    const index = find(account.id, params.id)
    // Without the check, splice(-1, 1) would take away the last key, which may be another user's.
    if (index >= 0) keys.splice(index, 1)
    return {}
  })
}
