/** The safe token: an enciphered line that shows the notes server that a request comes from this application. */
import { configuration } from '../base'
import { device } from '../platform'

/** The account is an e-mail address or, for events, the device's id. No two tokens are the same. */
export async function getSafeToken(account: string, { options = '' } = {}): Promise<string> {
  const { clock, random } = device()
  const microseconds = clock.now() * 1000
  const chance = random.below(2 ** 31) / 2 ** 31
  const line = `{account: ${account},options: {${options}},time: ${microseconds},rnd: ${chance}}`
  const { safeTokenKey, safeTokenVector } = configuration()
  const utf8 = new TextEncoder()
  const key = await crypto.subtle.importKey('raw', utf8.encode(safeTokenKey), 'AES-CBC', false, ['encrypt'])
  const algorithm = { name: 'AES-CBC', iv: utf8.encode(safeTokenVector) }
  const cipher = new Uint8Array(await crypto.subtle.encrypt(algorithm, key, utf8.encode(line)))
  return btoa(String.fromCharCode(...cipher))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
}
