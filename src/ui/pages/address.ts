/** The path behind the application's address: "index.html#/article?id=3". */
import { type Link, linkFromOutside } from './links'

/** Takes it out of the address, so that loading the page anew does not open it once more. */
export function takeAddress(): Link | undefined {
  const path = location.hash.slice(1)
  history.replaceState(history.state, '', location.pathname + location.search)
  return path.startsWith('/') ? linkFromOutside(path) : undefined
}
