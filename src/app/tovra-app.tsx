/** The root of everything on the screen: the stack of pages over the route table. */
import { PageStack } from '../ui'
import { ROUTES } from './routes'

export function TovraApp() {
  return <PageStack routes={ROUTES} />
}
