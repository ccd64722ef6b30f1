/** Links out of texts, articles and announcements. */
import { logger, parseAddress } from '../../base'
import { device } from '../../platform'
import { showErrorMessage } from '../overlays/toast'
import { linkFromOutside } from './links'
import { navigator } from './navigator'

const OUTSIDE = new Set(['http:', 'https:', 'mailto:', 'tel:'])
const ROUTE_SCHEME = 'tamso-app://'

/** The address as it may be opened outside the application; nothing when it must not be. */
export function externalAddress(address: string): string | undefined {
  const url = parseAddress(address)
  return url && OUTSIDE.has(url.protocol) ? url.href : undefined
}

/** Opens a web, mail or telephone address outside the application, and refuses all others. */
export async function openExternal(address: string): Promise<void> {
  const allowed = externalAddress(address)
  try {
    if (!allowed) throw new Error('It is no web, mail or telephone address')
    await device().openAddress(allowed)
  } catch (error) {
    logger.warn(`This address is not opened: ${address}`, error)
    showErrorMessage('无法打开该链接')
  }
}

/** Opens a link of a text: a route of the application, or an address outside it. */
export async function openLink(address: string): Promise<void> {
  if (address.startsWith(ROUTE_SCHEME)) {
    void navigator.push(linkFromOutside(address.slice(ROUTE_SCHEME.length)))
  } else await openExternal(address)
}
